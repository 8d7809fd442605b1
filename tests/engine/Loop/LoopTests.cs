using System.Collections;
using System.Numerics;
using Engine.Interface;
using Engine.Loop;
using Engine.Scenes;
using Engine.Tweens;

namespace Engine.Tests.Loop;

public sealed class LoopTests
{
    private readonly List<string> _log = [];

    [Fact]
    public void Component_hooks_run_in_order_and_only_while_the_object_is_active()
    {
        using var host = new EngineHost();
        var probe = (Probe)host.Build("Tree", root => root.Add(new Probe(_log, "a"))).Components[0];

        host.Advance(1 / 60.0);
        probe.Object.ActiveSelf = false;
        host.Advance(1 / 60.0);
        probe.Object.Destroy();
        Assert.True(probe.Exists());
        host.Advance(1 / 60.0);

        Assert.False(probe.Exists());
        Assert.Equal("a created, a enabled, a started, a step, a frame, a animate, a late, a disabled, a destroyed", string.Join(", ", _log));
    }

    [Fact]
    public void Phases_of_a_frame_run_in_a_fixed_order()
    {
        using var host = new EngineHost();
        var probe = new Probe(_log, "a");
        host.Receiving += () => _log.Add("receive");
        host.Drawing += () => _log.Add("draw");
        host.Sending += () => _log.Add("send");
        host.Interface.Pointer.Pressed += _ => _log.Add("press");
        host.Interface.Pointer.Send(new PointerInput(PointerAction.Press, default));
        host.Create("Target").Add(probe);
        using (host.Enter())
            Await();
        host.Create("Other").Add(new Probe([], "b")).StartRoutine(Run());
        probe.Object.TweenScale(Vector3.Zero, 0).Then(() => _log.Add("tween"));
        _log.Clear();

        host.Advance(1 / 60.0);

        Assert.Equal("press, receive, a started, a step, a frame, await, routine, tween, a animate, a late, a disabled, a destroyed, draw, end of frame, send", string.Join(", ", _log));

        async void Await()
        {
            await host.NextFrame();
            _log.Add("await");
            probe.Object.Destroy();
        }

        IEnumerator Run()
        {
            yield return null;
            _log.Add("routine");
            yield return Wait.EndOfFrame;
            _log.Add("end of frame");
        }
    }

    [Fact]
    public void Fixed_step_continues_after_an_error_but_skips_newly_disabled_components()
    {
        using var host = new EngineHost();
        var errors = 0;
        host.Log.Received += _ => errors++;
        var last = new Probe(_log, "last");
        host.Create("First").Add(new Probe(_log, "first") { OnStep = () => throw new InvalidOperationException() });
        host.Create("Second").Add(new Probe(_log, "second") { OnStep = () => last.Object.ActiveSelf = false });
        host.Create("Third").Add(last);

        host.Advance(1 / 60.0);

        Assert.Equal(1, errors);
        Assert.Contains("second step", _log);
        Assert.DoesNotContain("last step", _log);
    }

    [Fact]
    public void Moving_objects_and_waiting_coroutines_allocate_no_memory()
    {
        using var host = new EngineHost();
        var target = host.Create("Target");
        target.Add(new Mover());
        target.TweenScale(new Vector3(2), 100).RepeatForever(backAndForth: true);
        _ = host.Until(() => false);
        Run(200);

        Assert.Equal(0, Allocations.Measure(() => Run(200)));

        void Run(int frames)
        {
            for (var i = 0; i < frames; i++)
                host.Advance(1 / 60.0);
        }
    }

    private sealed class Mover : Component
    {
        protected override void OnStarted() => StartRoutine(Wait());

        protected override void OnFixedStep() => Object.LocalPosition += Vector3.UnitX;

        protected override void OnFrame() => _ = Object.Position;

        private static IEnumerator Wait()
        {
            while (true)
                yield return null;
        }
    }

    private sealed class Probe(List<string> log, string name) : Component
    {
        public Action? OnStep { get; init; }

        protected override void OnCreated() => log.Add(name + " created");

        protected override void OnEnabled() => log.Add(name + " enabled");

        protected override void OnStarted() => log.Add(name + " started");

        protected override void OnFixedStep()
        {
            log.Add(name + " step");
            OnStep?.Invoke();
        }

        protected override void OnFrame() => log.Add(name + " frame");

        protected override void OnAnimate() => log.Add(name + " animate");

        protected override void OnLateFrame() => log.Add(name + " late");

        protected override void OnDisabled() => log.Add(name + " disabled");

        protected override void OnDestroyed() => log.Add(name + " destroyed");
    }
}
