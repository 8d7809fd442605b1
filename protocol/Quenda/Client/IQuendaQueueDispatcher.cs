using Engine;

namespace Quenda;

/// <summary>A queue that accepts actions from any thread and runs them later, in order.</summary>
public interface IQuendaQueueDispatcher
{
    void Dispatch(Action action);
}

/// <summary>Runs actions on the main thread of a host.</summary>
public sealed class MainQueueDispatcher(EngineHost host) : IQuendaQueueDispatcher
{
    public void Dispatch(Action action) => host.Post(action);
}
