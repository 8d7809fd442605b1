namespace Engine.Loop;

/// <summary>Synchronization context: continues what a host's code awaits on the host's own thread, once a frame.</summary>
internal sealed class HostWork(EngineHost host) : SynchronizationContext
{
    private readonly Lock _lock = new();
    private readonly List<Pause> _pauses = [];
    private readonly List<Pause> _begun = [];
    private List<(SendOrPostCallback Call, object? State)> _posted = [];
    private List<(SendOrPostCallback Call, object? State)> _running = [];

    public override void Post(SendOrPostCallback call, object? state)
    {
        lock (_lock)
            _posted.Add((call, state));
    }

    public override void Send(SendOrPostCallback call, object? state)
    {
        if (!host.OnMainThread)
            throw new NotSupportedException("Nobody may wait for the host's thread; post the work instead.");
        call(state);
    }

    public override SynchronizationContext CreateCopy() => this;

    public Task Wait(double due, Func<bool>? condition, CancellationToken token)
    {
        if (token.IsCancellationRequested)
            return Task.FromCanceled(token);
        var pause = new Pause(due, host.FrameCount, condition, token);
        lock (_lock)
            _begun.Add(pause);
        return pause.Task;
    }

    /// <summary>Runs what was posted since the last frame and ends the pauses that are over.</summary>
    public void Run()
    {
        lock (_lock)
            (_posted, _running) = (_running, _posted);
        foreach (var (call, state) in _running)
        {
            try
            {
                call(state);
            }
            catch (OperationCanceledException)
            {
                // Who cancels a wait wants no more to happen after it.
            }
            catch (Exception error)
            {
                host.Report(error);
            }
        }
        _running.Clear();
        TakeBegun();
        // Ending a pause runs what waits for it, and that may begin another one.
        var count = _pauses.Count;
        for (var i = 0; i < count; i++)
            _pauses[i].EndWhenOver(host);
        if (count > 0)
            _pauses.RemoveAll(static pause => pause.Task.IsCompleted);
    }

    /// <summary>Ends all waiting for good.</summary>
    public void Cancel()
    {
        TakeBegun();
        foreach (var pause in _pauses.ToArray())
            pause.TrySetCanceled();
        _pauses.Clear();
    }

    private void TakeBegun()
    {
        lock (_lock)
        {
            _pauses.AddRange(_begun);
            _begun.Clear();
        }
    }

    private sealed class Pause(double due, long begin, Func<bool>? condition, CancellationToken token) : TaskCompletionSource
    {
        public void EndWhenOver(EngineHost host)
        {
            if (token.IsCancellationRequested)
            {
                TrySetCanceled(token);
                return;
            }
            if (host.FrameCount == begin || host.Time < due - EngineHost.Grace)
                return;
            try
            {
                if (condition?.Invoke() != false)
                    TrySetResult();
            }
            catch (Exception error)
            {
                TrySetException(error);
            }
        }
    }
}
