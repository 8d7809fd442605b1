namespace Taloran.Client.App;

/// <summary>A countdown latch. Runs one callback when all tasks are done, or the other one as soon as any task fails.</summary>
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

    /// <summary>Prevents both callbacks from running.</summary>
    public void Cancel() => _pending = 0;
}
