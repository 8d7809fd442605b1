namespace Taloran.Client.App;

/// <summary>Waits for several things at once: one callback runs when all are done, or the other one as soon as anything fails.</summary>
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
        Abandon();
        failure();
    }

    /// <summary>Calls nobody any more.</summary>
    public void Abandon() => _pending = int.MinValue;
}
