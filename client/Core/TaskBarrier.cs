namespace Taloran.Client.App;

/// <summary>A barrier (countdown latch): one callback runs when all tasks are done, or the other one as soon as any fails.</summary>
public sealed class TaskBarrier(int tasks, Action completion, Action failure)
{
    private int _pending = tasks;

    public void TaskDone()
    {
        if (--_pending == 0)
            completion();
    }

    public void TaskFailed()
    {
        if (_pending <= 0)
            return;
        Cancel();
        failure();
    }

    /// <summary>Drops both callbacks.</summary>
    public void Cancel() => _pending = 0;
}
