using Orvalis.Platform.Threading;

namespace Orvalis.Platform.Tests;

public sealed class ThreadingTests : IDisposable
{
    private readonly TestWorld _world = new();
    private readonly PlatformThreading _threading;

    public ThreadingTests() => _threading = new PlatformThreading(_world.Host);

    public void Dispose() => _world.Dispose();

    [Fact]
    public async Task Main_thread_action_sent_by_another_thread_waits_for_the_next_frame()
    {
        _world.Run(() => Assert.True(_threading.Dispatch(() => _world.Host.OnMainThread).IsCompletedSuccessfully));

        var elsewhere = await Task.Run(() => Task.FromResult(_threading.Dispatch(() => _world.Host.OnMainThread)));
        Assert.False(elsewhere.IsCompleted);
        _world.Host.Advance(0.1);
        Assert.True(await elsewhere);

        Assert.False(_world.Await(() => _threading.Dispatch(() => _world.Host.OnMainThread, ThreadType.Background)));
    }

    [Fact]
    public async Task Delayed_action_runs_when_enough_game_time_has_passed()
    {
        Task<double> late = null!;
        _world.Run(() => late = _threading.DispatchAfter(500, () => _world.Host.Time));
        for (var i = 0; i < 7; i++)
            _world.Host.Advance(0.1);
        Assert.Equal(0.5, await late, 3);
    }

    [Fact]
    public async Task Dispatching_fails_if_the_action_throws_or_is_cancelled()
    {
        await Assert.ThrowsAsync<FormatException>(() => _threading.Dispatch<int>(static () => throw new FormatException(), ThreadType.Background));
        await Assert.ThrowsAsync<ArgumentOutOfRangeException>(() => _threading.Dispatch(static () => 1, (ThreadType)2));
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => _threading.Dispatch(static () => 1, token: new CancellationToken(true)));
    }

    [Fact]
    public void Task_callbacks_receive_the_result_or_failure_on_the_main_thread()
    {
        var received = new List<string>();
        void Record(string what) => received.Add(_world.Host.OnMainThread ? what : "elsewhere");
        void Expect(string what, Action begin)
        {
            received.Clear();
            begin();
            _world.WaitUntil(() => received.Count > 0);
            Assert.Equal([what], received);
        }

        var cancelled = Task.FromCanceled(new CancellationToken(true));
        Expect("done", () => Task.CompletedTask.ToCallbacks(_world.Host, () => Record("done"), () => Record("failed")));
        Expect("failed", () => cancelled.ToCallbacks(_world.Host, () => Record("done"), () => Record("failed")));
        Expect("Canceled", () => cancelled.ToCallbacks(_world.Host, task => Record($"{task.Status}")));
        Expect("7", () => Task.FromResult(7).ToCallbacks(_world.Host, (int result) => Record($"{result}")));
        Expect("done", () => Task.FromResult<string?>(null).ToCallbacks(_world.Host, () => Record("done"), Record));
        Expect("full", () => Task.FromResult<string?>("full").ToCallbacks(_world.Host, () => Record("done"), Record));
        Expect("7", () => Task.FromResult((7, (string?)null)).ToCallbacks(_world.Host, result => Record($"{result}"), Record));
        Expect("full", () => Task.FromResult((7, (string?)"full")).ToCallbacks(_world.Host, result => Record($"{result}"), Record));

        received.Clear();
        new TaskDispatcher(_world.Host).Dispatch((Func<Task>)(static () => throw new FormatException("Broken.")), () => Record("done"), () => Record("failed"));
        _world.WaitUntil(() => _world.LogEntries.Any(static entry => entry.Error is FormatException));
        Assert.Empty(received);
    }

    [Fact]
    public async Task Tasks_are_cancelled_after_their_timeout()
    {
        var endless = new TaskCompletionSource<int>();
        Task[] late =
        [
            ((Task)endless.Task).WithTimeout(100, _world.Clock),
            endless.Task.WithTimeout(100, _world.Clock),
            new TaskCompletionSource<int>().WithTimeout(100, _world.Clock).Task,
        ];
        _world.Clock.Advance(TimeSpan.FromMilliseconds(99));
        Assert.All(late, static task => Assert.False(task.IsCompleted));
        _world.Clock.Advance(TimeSpan.FromMilliseconds(1));
        foreach (var task in late)
            await Assert.ThrowsAnyAsync<OperationCanceledException>(() => task);

        Assert.True(await Task.CompletedTask.WithTimeout(100, _world.Clock));
        Assert.False(await Task.FromCanceled(new CancellationToken(true)).WithTimeout(100, _world.Clock));
        Assert.Equal(7, await Task.FromResult(7).WithTimeout(100, _world.Clock));
        await Assert.ThrowsAsync<FormatException>(() => Task.FromException(new FormatException()).WithTimeout(100, _world.Clock));
    }
}
