using Engine.Loop;
using Logging;

namespace Engine.Tests.Loop;

public sealed class AsyncTests
{
    private readonly EngineHost _host = new(new HostSettings { Log = new Log(null) });
    private readonly List<string> _log = [];
    private readonly List<Exception?> _errors = [];

    public AsyncTests() => _host.Log.Received += entry => _errors.Add(entry.Error);

    [Fact]
    public void Async_code_continues_in_the_first_frame_after_its_wait_ends()
    {
        var ready = false;
        Run(async () =>
        {
            await _host.Delay(50);
            _log.Add($"delay {_host.FrameCount}");
            await _host.NextFrame();
            _log.Add($"frame {_host.FrameCount}");
            await _host.Until(() => ready);
            _log.Add($"ready {_host.FrameCount}");
        });

        Advance(6);
        ready = true;
        Advance(1);

        Assert.Equal(["delay 3", "frame 4", "ready 7"], _log);
    }

    [Fact]
    public void Time_scale_affects_game_time_and_delays_but_not_real_time()
    {
        var steps = _host.StepTime;
        var waiting = _host.Delay(100);
        _host.TimeScale = 0;
        _host.Advance(10);
        Assert.False(waiting.IsCompleted);
        Assert.Equal((0f, 10f, steps), (_host.FrameTime, _host.RealFrameTime, _host.StepTime));

        _host.TimeScale = 3;
        _host.Advance(0.04);
        Assert.True(waiting.IsCompleted);
        Assert.Equal((0.12, 10.04), (_host.Time, _host.RealTime));
        // The program can exit even while the host's time stands still.
        _host.TimeScale = 0;
        _host.Application.Quit();
        Assert.True(_host.Application.Ended);
    }

    [Fact]
    public async Task Background_task_continues_on_the_main_thread_after_SwitchToMainThread()
    {
        var work = Task.Run(async () =>
        {
            await _host.SwitchToMainThread();
            return (_host.OnMainThread, _host.FrameCount);
        });
        while (!work.IsCompleted)
            Advance(1);

        Assert.True((await work).OnMainThread);
    }

    [Fact]
    public void Detached_task_logs_errors_but_not_cancellations()
    {
        using var source = new CancellationTokenSource();
        Run(async () =>
        {
            try
            {
                await _host.Delay(1000, source.Token);
                _log.Add("never");
            }
            finally
            {
                _log.Add("ended");
            }
        });
        Run(async () =>
        {
            await _host.NextFrame();
            throw new InvalidDataException();
        });

        source.Cancel();
        Advance(1);

        Assert.Equal(["ended"], _log);
        Assert.IsType<InvalidDataException>(Assert.Single(_errors));
    }

    [Fact]
    public async Task Code_after_an_awaited_background_task_runs_on_the_main_thread_again()
    {
        var reached = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        Run(async () =>
        {
            await Task.Run(() =>
            {
                _log.Add($"other {EngineHost.Current == _host} {_host.OnMainThread}");
                _host.Post(() => reached.SetResult());
            });
            _log.Add($"back {EngineHost.Current == _host} {_host.OnMainThread}");
        });

        while (_log.Count < 2)
        {
            Advance(1);
            await Task.Yield();
        }

        Assert.Equal(["other True False", "back True True"], _log);
        Assert.True(reached.Task.IsCompleted);
        Assert.Null(EngineHost.Current);
    }

    [Fact]
    public void Background_threads_can_post_callbacks_but_cannot_change_scene_objects()
    {
        using var _ = _host.Enter();
        var posted = 0;
        var delays = new Task[1000];
        Parallel.For(0, delays.Length, i =>
        {
            delays[i] = _host.Delay(i % 50);
            _host.Preferences.Set($"key {i % 100}", i);
            _host.Post(() => posted++);
        });
        Advance(5);
        Assert.All(delays, static delay => Assert.True(delay.IsCompletedSuccessfully));
        Assert.Equal((delays.Length, true), (posted, _host.Preferences.Has("key 99")));

        var target = _host.Create("Target");
        foreach (var forbidden in new Action[] { () => _host.Create("Other"), () => target.Destroy(), () => target.ActiveSelf = false })
        {
            var message = "";
            var thread = new Thread(() => message = Assert.Throws<InvalidOperationException>(forbidden).Message);
            thread.Start();
            thread.Join();
            Assert.Contains("SwitchToMainThread", message);
        }
    }

    private void Run(Func<Task> work)
    {
        using var _ = _host.Enter();
        work().Detach();
    }

    private void Advance(int frames)
    {
        for (var i = 0; i < frames; i++)
            _host.Advance(1 / 60.0);
    }
}
