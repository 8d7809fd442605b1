using Engine;

namespace Quenda;

/// <summary>A queue that takes work from any thread and runs it later, in order.</summary>
public interface IQuendaQueueDispatcher
{
    void Dispatch(Action action);
}

/// <summary>Runs work in the frames of a host.</summary>
public sealed class MainQueueDispatcher(EngineHost host) : IQuendaQueueDispatcher
{
    public void Dispatch(Action action) => host.Post(action);
}
