/*
 * Tests tweens and sequences by advancing a host by exact frame times and comparing the target's
 * pose with values worked out by hand. Slide makes a linear movement along x, X reads the result,
 * and callbacks write to a shared log that shows whether and in which order they ran. Frame times
 * matter as well as their sum, because a tween may read its start value in the first frame that
 * plays it.
 */
using System.Numerics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;

namespace Engine.Tests;

public sealed class TweenTests
{
    private readonly EngineHost _host = new();
    private readonly SceneObject _target;
    private readonly List<string> _log = [];

    public TweenTests() => _target = _host.Create("Target");

    private float X => _target.LocalPosition.X;

    [Fact]
    public void Delayed_tween_starts_from_the_value_at_the_end_of_its_delay()
    {
        _target.TweenLocalPosition(new Vector3(10, 0, 0), 1).After(0.5f).With(Ease.Linear).Then(() => _log.Add("done"));

        Advance(0.25);
        _target.LocalPosition = new Vector3(6, 0, 0);
        // This frame uses up the last 0.25 s of the delay and plays 0.5 s of the tween. From 6,
        // half of the way to 10 is 8; a start value read at creation would give 5.
        Advance(0.75);
        Assert.Equal(8, X, 3);
        Advance(0.5);

        Assert.Equal((10, "done"), (X, _log.Single()));
    }

    [Fact]
    public void Tween_overridden_by_a_newer_one_still_runs_its_callback_at_the_end()
    {
        Slide(10, 1).Then(() => _log.Add("first"));
        Slide(-10, 2);

        Advance(0.5, 0.5);
        // The second tween starts from 5, where the first one has moved the target in the first
        // frame. Halfway through its 2 s it is at 5 - 15 * 0.5 = -2.5.
        Assert.Equal(-2.5f, X, 3);
        Assert.Equal(["first"], _log);
    }

    [Fact]
    public void Stop_ends_the_tweens_of_an_object_but_not_sequences_that_contain_them()
    {
        var image = _target.Add<Image>();
        var other = _host.Create("Other");
        image.TweenAlpha(0, 1);
        _host.Tweens.Sequence(other)
            .Append(other.TweenScale(new Vector3(2), 0.5f))
            .Append(_target.TweenScale(new Vector3(2), 0.5f))
            .Call(() => _log.Add("went on"));

        Advance(0.5);
        var alpha = image.Color.A;
        // The sequence belongs to the other object, so it goes on to its call at 1 s. Its part for
        // the stopped target has no effect, and that scale stays at 1.
        _host.Tweens.Stop(_target);
        Advance(1);

        Assert.Equal((alpha, Vector3.One, new Vector3(2), "went on"), (image.Color.A, _target.LocalScale, other.LocalScale, _log.Single()));
    }

    [Fact]
    public void Stop_keeps_the_current_value_of_a_tween_but_Complete_jumps_to_the_end()
    {
        Slide(10, 1).Then(() => _log.Add("slid"));
        _target.TweenScale(new Vector3(3), 1).After(1).Named("grow").Then(() => _log.Add("grown"));
        var other = _host.Create("Other");
        other.TweenScale(new Vector3(2), 1).RepeatForever(backAndForth: true).Named("grow");

        Advance(0.5);
        // Both tweens share this name. One is still in its delay and the other repeats forever,
        // yet both jump to their end values, and the callback of the first one runs.
        _host.Tweens.Complete("grow");
        _host.Tweens.Stop(_target);
        Advance(5);

        Assert.Equal((5, new Vector3(3), new Vector3(2)), (X, _target.LocalScale, other.LocalScale));
        Assert.Equal(["grown"], _log);
    }

    [Fact]
    public void Tween_sequence_plays_its_parts_in_order_in_each_repetition()
    {
        // One repetition lasts 1 s: slide until 0.5, wait until 0.75, slide until 1, with the
        // scale tween beside them from 0.5.
        _host.Tweens.Sequence()
            .Call(() => _log.Add($"begin at {X}"))
            .Append(Slide(10, 0.5f))
            .Call(() => _log.Add($"turn at {X}"))
            .Wait(0.25f)
            .Append(Slide(4, 0.25f))
            .Insert(0.5f, _target.TweenScale(new Vector3(2), 0.5f))
            .Repeat(2)
            .Then(() => _log.Add($"end at {X}"));

        Advance(0.25, 0.25, 0.375);
        // At 0.875 s the second slide is halfway from 10 to 4.
        Assert.Equal(7, X, 3);
        Advance(0.25);
        // At 1.125 s the second repetition is 0.125 s old. It has gone back to the initial
        // position and scale, so X is a quarter of 10.
        Assert.Equal((2.5f, 1), (X, _target.LocalScale.X));
        Advance(0.5, 0.5);

        Assert.Equal(["begin at 0", "turn at 10", "begin at 0", "turn at 10", "end at 4"], _log);
    }

    [Fact]
    public void Back_and_forth_sequence_replays_its_tweens_in_reverse()
    {
        _host.Tweens.Sequence().Append(Slide(10, 1)).Append(Slide(30, 1)).RepeatForever(backAndForth: true);

        // One pass takes 2 s. The checks fall at 1.5, 2.5, 3.5 and 4.5 s, which are 1.5, 1.5, 0.5
        // and 0.5 s into the sequence once the way back is mirrored.
        Advance(1.5);
        Assert.Equal(20, X, 3);
        Advance(1);
        Assert.Equal(20, X, 3);
        Advance(1);
        Assert.Equal(5, X, 3);
        Advance(1);
        Assert.Equal(5, X, 3);
    }

    [Fact]
    public void Shake_and_punch_tweens_end_in_the_initial_pose()
    {
        _target.ShakePosition(new Vector3(4, 4, 0), 10, 15, fades: false).Repeat(int.MaxValue).Named("shake");
        _target.ShakeRotation(15, 1.2f);
        _target.PunchScale(new Vector3(0.2f), 1, 4, 0.4f);

        Advance(0.13);
        Assert.NotEqual(0, X);
        Assert.InRange(MathF.Abs(X), 0.1f, 4);
        Assert.NotEqual(Quaternion.Identity, _target.LocalRotation);
        Assert.InRange(_target.LocalScale.X, 1.1f, 1.2f);
        Advance(2);
        // The position shake repeats practically without end, so it has to be completed by name;
        // the other two have run out by now.
        _host.Tweens.Complete("shake");

        Assert.Equal((Vector3.Zero, Quaternion.Identity, 1), (_target.LocalPosition, _target.LocalRotation, MathF.Round(_target.LocalScale.X, 5)));
    }

    [Fact]
    public void Tweens_of_a_destroyed_object_end_without_callbacks_or_errors()
    {
        Slide(10, 1).Then(() => _log.Add("never"));
        // Logged messages go to the same list as the callback, so the final check covers both.
        _host.Log.Received += entry => _log.Add(entry.Text);

        _target.Destroy();
        Advance(0.1, 2);

        Assert.Empty(_log);
    }

    [Fact]
    public void Easing_functions_go_smoothly_from_0_to_1()
    {
        Func<float, float>[] curves =
        [
            Ease.Linear, Ease.SineIn, Ease.SineOut, Ease.SineInOut, Ease.QuadIn, Ease.QuadOut, Ease.QuadInOut, Ease.CubicIn, Ease.CubicOut, Ease.CubicInOut, Ease.QuartIn,
            Ease.QuartOut, Ease.ExpoIn, Ease.ExpoOut, Ease.BackIn, Ease.BackOut, Ease.BackOutBy(1.2f), Ease.BounceIn, Ease.BounceOut,
        ];
        foreach (var curve in curves)
        {
            Assert.Equal((0, 1), (MathF.Round(curve(0), 3), MathF.Round(curve(1), 3)));
            // A step of 0.01 may change the value by 0.08 at most, which exposes jumps. Negative
            // changes are allowed because some curves swing back.
            for (var t = 0f; t < 1; t += 0.01f)
                Assert.InRange(curve(t + 0.01f) - curve(t), -0.08f, 0.08f);
        }
        Assert.Equal(1.1f, Enumerable.Range(0, 100).Max(i => Ease.BackOut(i / 100f)), 2);
    }

    private Tween Slide(float to, float seconds) => _target.TweenLocalPosition(new Vector3(to, 0, 0), seconds).With(Ease.Linear);

    private void Advance(params double[] frames)
    {
        // Each value is one frame, so 0.5, 0.5 is not the same as a single 1.
        foreach (var seconds in frames)
            _host.Advance(seconds);
    }
}
