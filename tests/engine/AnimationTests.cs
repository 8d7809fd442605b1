using Engine.Animation;
using Engine.Content;
using Engine.Interface;

namespace Engine.Tests;

public sealed class AnimationTests
{
    private static readonly ContentLibrary Library = ContentLibrary.Parse([
        """
        {
          "type": "Clip",
          "open": { "length": 1, "tracks": [
            { "part": "Lid", "kind": "Turn", "curve": "Linear", "keys": [[0, 0], [1, 90]] },
            { "part": "Lid", "kind": "X", "curve": "Step", "keys": [[0, 0], [0.5, 8]] }
          ] },
          "shake": { "length": 0.5, "tracks": [{ "kind": "ScaleY", "keys": [[0, 1], [0.25, 2], [0.5, 1]] }] },
          "north": { "length": 1 }, "east": { "length": 1 }, "south": { "length": 1 }
        }
        """,
        """
        {
          "type": "StateMachine",
          "Walker": {
            "states": [
              { "name": "Idle", "clips": [{ "clip": "shake" }] },
              { "name": "Walk", "clips": [
                { "clip": "north", "direction": [0, 1] }, { "clip": "east", "direction": [1, 0] }, { "clip": "south", "direction": [0, -1] }
              ] },
              { "name": "Bow", "loops": false, "clips": [{ "clip": "open" }] }
            ],
            "transitions": [
              { "to": "Bow", "when": [{ "parameter": "greet" }] },
              { "from": "Bow", "to": "Idle", "atEnd": true },
              { "from": "Idle", "to": "Walk", "when": [{ "parameter": "state", "is": 1 }] },
              { "from": "Walk", "to": "Idle", "when": [{ "parameter": "state", "below": 1 }] }
            ]
          }
        }
        """,
        """<Template name="Chest" scale="3 3 3"><Skeleton /><Image name="Lid" x="10" y="5" /></Template>""",
        """<Template name="Walker"><Animator machine="Walker" /><Image name="Lid" /></Template>""",
    ]);

    private readonly EngineHost _host = new();
    private readonly List<string> _log = [];

    [Fact]
    public void Skeleton_restores_its_rest_pose_when_the_clip_changes_or_is_cleared()
    {
        var chest = _host.Instantiate(Library.Template("Chest"));
        var skeleton = chest.Get<Skeleton>()!;
        var lid = chest.Find("Lid")!;

        skeleton.Play(Library.Get<Clip>("open")).Completed += () => _log.Add("opened");
        Advance(0.75);
        Assert.Equal((18, 5), (lid.Rectangle!.X, lid.Rectangle!.Y));
        Assert.Equal(67.5f, 2 * float.RadiansToDegrees(MathF.Asin(lid.LocalRotation.Z)), 2);
        Advance(0.75, 0.75);
        Assert.Equal((18, "opened"), (lid.Rectangle!.X, string.Join(", ", _log)));

        skeleton.Play(Library.Get<Clip>("shake"), loop: true).Completed += () => _log.Add("shaken");
        Advance(0.25, 0.75);
        Assert.Equal((10, 0), (lid.Rectangle!.X, lid.LocalRotation.Z));
        Assert.Equal(3, chest.LocalScale.Y);
        Assert.Equal(["opened", "shaken", "shaken"], _log);
        Advance(0.25);
        Assert.Equal(6, chest.LocalScale.Y);
        skeleton.Clear();
        Assert.Equal(3, chest.LocalScale.Y);
    }

    [Fact]
    public void Error_for_a_missing_skeleton_part_names_the_location_of_the_clip()
    {
        var bare = _host.Create("Bare").Add<Skeleton>();

        var error = Assert.Throws<ContentException>(() => bare.Play(Library.Get<Clip>("open")));

        Assert.Equal("text 1:4: 'open', key 'tracks[0].part': there is no part 'Lid' in 'Bare' to move.", error.Message);
    }

    [Fact]
    public void Animator_changes_state_and_clip_when_its_parameters_change()
    {
        var animator = _host.Instantiate(Library.Template("Walker")).Get<Animator>()!;
        animator.Entered += _log.Add;
        Advance(0.1);

        animator.Set("state", 1);
        animator.Set("dirX", -0.2f);
        animator.Set("dirY", -3);
        Advance(0.1);
        Assert.Equal(("Walk", "south"), (animator.State, animator.Clip!.Name));
        animator.Set("dirX", 4);
        Advance(0.1);
        Assert.Equal("east", animator.Clip.Name);

        animator.Set("state", 0);
        animator.Trigger("greet");
        animator.Speed = 2;
        Advance(0.1, 0.4);
        Assert.Equal("Bow", animator.State);
        Advance(0.2, 0.1, 0.1);

        Assert.Equal(["Idle", "Walk", "Bow", "Idle"], _log);
    }

    [Fact]
    public void Looping_animation_still_moves_after_a_week()
    {
        var walker = _host.Instantiate(Library.Template("Walker"));
        var animator = walker.Get<Animator>()!;
        Advance(0.1);
        animator.Speed = 1_000_000;
        Advance(0.6);
        animator.Speed = 1;

        Advance(1 / 60.0);
        var height = walker.LocalScale.Y;
        Advance(1 / 60.0);

        Assert.NotEqual(height, walker.LocalScale.Y);
    }

    [Theory]
    [InlineData("""{ "type": "StateMachine", "Broken": { "states": [{ "name": "A" }], "transitions": [{ "to": "B" }] } }""", "there is no state 'B'")]
    [InlineData("""{ "type": "Clip", "Broken": { "length": 1, "tracks": [{ "part": "Lid", "kind": "X", "keys": [[1, 0], [0, 1]] }] } }""", "'Lid' needs at least one key, and its keys must be in order")]
    [InlineData("""{ "type": "Clip", "Broken": { "length": 1, "sprites": [{ "part": "Lid", "times": [0], "sprites": [] }] } }""", "'Lid' needs one time for each sprite")]
    public void Invalid_animation_clips_and_state_machines_are_rejected(string text, string problem) =>
        Assert.Contains(problem, Assert.Throws<ContentException>(() => ContentLibrary.Parse([text])).Message);

    private void Advance(params double[] frames)
    {
        foreach (var seconds in frames)
            _host.Advance(seconds);
    }
}
