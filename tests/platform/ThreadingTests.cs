using Orvalis.Platform.Threading;

namespace Orvalis.Platform.Tests;

public sealed class ThreadingTests : IDisposable
{
    private readonly TestWorld _world = new();
    private readonly PlatformThreading _threading;

    public ThreadingTests() => _threading = new PlatformThreading(_world.Host);

    public void Dispose() => _world.Dispose();

    [Fact]
    public async Task Work_for_the_main_thread_runs_at_once_there_and_in_the_next_frame_from_elsewhere()
    {
        _world.Run(() => Assert.True(_threading.Dispatch(() => _world.Host.OnMainThread).IsCompletedSuccessfully));

        var elsewhere = await Task.Run(() => Task.FromResult(_threading.Dispatch(() => _world.Host.OnMainThread)));
        Assert.False(elsewhere.IsCompleted);
        _world.Host.Advance(0.1);
        Assert.True(await elsewhere);

        Assert.False(_world.Await(() => _threading.Dispatch(() => _world.Host.OnMainThread, ThreadType.Background)));
    }

    [Fact]
    public async Task Delays_follow_the_hosts_time_and_errors_end_the_task()
    {
        Task<double> late = null!;
        _world.Run(() => late = _threading.DispatchAfter(500, () => _world.Host.Time));
        for (var i = 0; i < 7; i++)
            _world.Host.Advance(0.1);
        Assert.Equal(0.5, await late, 3);

        await Assert.ThrowsAsync<FormatException>(() => _threading.Dispatch<int>(static () => throw new FormatException(), ThreadType.Background));
        await Assert.ThrowsAsync<ArgumentOutOfRangeException>(() => _threading.Dispatch(static () => 1, (ThreadType)2));
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => _threading.Dispatch(static () => 1, token: new CancellationToken(true)));
    }
}
