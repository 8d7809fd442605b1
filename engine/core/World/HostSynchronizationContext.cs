namespace Engine.Loop;

/// <summary>Synchronization context: once per frame, continues the host's async code on the host's own thread.</summary>
internal sealed class HostSynchronizationContext(EngineHost host) : SynchronizationContext
{
    private readonly Lock _lock = new();
    private readonly List<PendingWait> _waits = [];
    private readonly List<PendingWait> _newWaits = [];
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
            throw new NotSupportedException("Don't block on the host's thread; use Post instead.");
        call(state);
    }

    public override SynchronizationContext CreateCopy() => this;

    public Task Wait(double due, Func<bool>? condition, CancellationToken token)
    {
        if (token.IsCancellationRequested)
            return Task.FromCanceled(token);
        var wait = new PendingWait(due, host.FrameCount, condition, token);
        lock (_lock)
            _newWaits.Add(wait);
        return wait.Task;
    }

    /// <summary>Runs the work that was posted since the last call and completes the waits that are over.</summary>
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
                // Not an error: if a wait was cancelled, the code after it should not run.
            }
            catch (Exception error)
            {
                host.Report(error);
            }
        }
        _running.Clear();
        AddNewWaits();
        // Completing a wait runs the code after it. If this code waits again, the new wait is added in the next frame.
        var count = _waits.Count;
        for (var i = 0; i < count; i++)
            _waits[i].CompleteIfDue(host);
        if (count > 0)
            _waits.RemoveAll(static wait => wait.Task.IsCompleted);
    }

    public void CancelWaits()
    {
        AddNewWaits();
        foreach (var wait in _waits.ToArray())
            wait.TrySetCanceled();
        _waits.Clear();
    }

    private void AddNewWaits()
    {
        lock (_lock)
        {
            _waits.AddRange(_newWaits);
            _newWaits.Clear();
        }
    }

    private sealed class PendingWait(double due, long startFrame, Func<bool>? condition, CancellationToken token) : TaskCompletionSource
    {
        public void CompleteIfDue(EngineHost host)
        {
            if (token.IsCancellationRequested)
            {
                TrySetCanceled(token);
                return;
            }
            if (host.FrameCount == startFrame || host.Time < due - EngineHost.TimeTolerance)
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
