/*
 * Tests how work reaches the main thread and how typed coroutines end. The host's frames are
 * advanced by hand, so queued actions and coroutine steps run at known points, while the tests of
 * SimpleThreadDispatcher rely on real threads and timeouts.
 */
using System.Collections;
using Engine;
using Engine.Scenes;
using Qel.Modules.Interface;

namespace Qel.Modules.Tests;

public sealed class DispatchTests : IDisposable
{
    private readonly EngineHost _host = new(new HostSettings { Log = new Logging.Log(null) });

    public void Dispose() => _host.Dispose();

    [Fact]
    public async Task Main_thread_actions_are_queued_until_the_dispatcher_starts()
    {
        var done = new List<string>();
        Task<int> result;
        using (_host.Enter())
        {
            ThreadDispatcher.DispatchAfter(2, () => done.Add("late"));
            ThreadDispatcher.Dispatch(() => done.Add("soon"));
            result = ThreadDispatcher.Dispatch(() => 7);
        }
        // These 5 s pass before the dispatcher exists, so they must not count towards the delay of
        // 2 s.
        _host.Advance(5);
        Assert.Empty(done);

        EngineMainThreadDispatcher.Initialize(_host);
        _host.Advance(1);
        Assert.Equal(["soon"], done);
        Assert.Equal(7, await result);

        _host.Advance(1);
        Assert.Equal(["soon"], done);
        // The late action is still missing 2 s after the dispatcher started; it has to run within
        // the next two frames.
        _host.Advance(1);
        _host.Advance(1);
        Assert.Equal(["soon", "late"], done);
    }

    [Fact]
    public async Task Main_thread_actions_still_run_if_an_earlier_action_throws()
    {
        IThreadDispatcher dispatcher = EngineMainThreadDispatcher.Initialize(_host);
        var onMainThread = false;
        Task<int>? failing = null;
        // Dispatching from a pool thread shows that the actions wait for the next frame. Awaiting
        // the task makes sure that all three are queued and that failing is assigned.
        await Task.Run(() =>
        {
            dispatcher.Dispatch(() => throw new InvalidOperationException("spilt"));
            failing = dispatcher.Dispatch<int>(() => throw new FormatException());
            dispatcher.Dispatch(() => onMainThread = _host.OnMainThread);
        });
        Assert.False(onMainThread);

        _host.Advance(0.1);

        Assert.True(onMainThread);
        // An action with a result passes its exception to the caller through the task.
        await Assert.ThrowsAsync<FormatException>(() => failing!);
    }

    [Fact]
    public async Task Blocked_action_does_not_stop_other_threads_from_dispatching()
    {
        var dispatcher = new LazyDispatcher();
        dispatcher.SetDispatcher(new SimpleThreadDispatcher());
        using var started = new ManualResetEventSlim();
        using var other = new ManualResetEventSlim();

        // The first action blocks until the second one sets the event. If the dispatcher held a
        // lock while running an action, the second could not run, and the wait would fail after 10
        // s.
        var waiting = Task.Run(() => dispatcher.Dispatch(() =>
        {
            started.Set();
            Assert.True(other.Wait(TimeSpan.FromSeconds(10)));
        }));
        started.Wait();
        dispatcher.Dispatch(other.Set);

        await waiting;
    }

    [Fact]
    public async Task Action_still_runs_when_its_delay_is_negative()
    {
        var done = new TaskCompletionSource();
        new SimpleThreadDispatcher().DispatchAfter(-0.5f, done.SetResult);
        // The timeout turns a lost action into a failure instead of a test that hangs.
        await done.Task.WaitAsync(TimeSpan.FromSeconds(30));
    }

    [Fact]
    public void Typed_coroutine_returns_the_first_value_of_its_type_or_fails()
    {
        var owner = _host.Create("Owner").Add<Owner>();
        var steps = new List<string>();
        // Logs each part before yielding it and throws parts that are exceptions, so steps shows
        // how far the routine got.
        IEnumerator Work(params object?[] parts)
        {
            foreach (var part in parts)
            {
                steps.Add($"{part}");
                yield return part is Exception error ? throw error : part;
            }
            steps.Add("end");
        }

        var successful = owner.StartRoutine<string>(Work(null, "treasure", "sand"));
        successful.Finished += () => steps.Add("finished");
        Assert.False(successful.HasValue);
        _host.Advance(0.1);
        successful.Cancel();
        Assert.Equal(("treasure", false), (successful.Value, successful.IsCancelled));
        // The first part runs at the start and logs null as an empty string. Null does not count
        // as a result; the routine ends at the first string, so neither sand nor end appears, and
        // cancelling it afterwards changes nothing.
        Assert.Equal(["", "treasure", "finished"], steps);

        var withoutResult = owner.StartRoutine<string>(Work());
        Assert.Throws<InvalidOperationException>(() => withoutResult.Value);
        var failed = owner.StartRoutine<string>(Work(new FormatException()));
        Assert.Throws<FormatException>(() => failed.Value);

        // The leading null keeps both routines unfinished, so one can be cancelled directly and
        // the other through the destruction of its owner.
        var cancelled = owner.StartRoutine<string>(Work(null, "late"));
        cancelled.Cancel();
        var orphan = owner.StartRoutine<string>(Work(null, "late"));
        owner.Object.DestroyNow();
        _host.Advance(0.1);
        Assert.True(cancelled.IsCancelled && orphan.IsCancelled);
        Assert.Throws<OperationCanceledException>(() => cancelled.Value);
    }

    private sealed class Owner : Component;
}
