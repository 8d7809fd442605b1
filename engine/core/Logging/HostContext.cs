using Logging;

namespace Engine.Loop;

/// <summary>Ambient context: knows for which host the running code works, on whatever thread, and so where its lines are logged.</summary>
internal sealed class HostContext
{
    private static readonly AsyncLocal<HostContext?> Inherited = new();

    [ThreadStatic]
    private static HostContext? _current;

    private readonly SynchronizationContext _synchronization;
    private readonly ExecutionContext? _executionContext;

    /// <summary>Made once, so that frames need not make anything.</summary>
    /// <param name="work">Takes what belongs to the host's own thread.</param>
    public HostContext(object host, Log log, SynchronizationContext work)
    {
        (Host, Log, _synchronization) = (host, log, work);
        var previous = Inherited.Value;
        Inherited.Value = this;
        _executionContext = ExecutionContext.Capture();
        Inherited.Value = previous;
    }

    public static HostContext? Current => _current ?? Inherited.Value;

    public object Host { get; }

    public Log Log { get; }

    /// <summary>Whether the running code may touch the host's objects.</summary>
    public bool OnMainThread => SynchronizationContext.Current == _synchronization;

    /// <summary>Whether this thread runs the host's own code now.</summary>
    public bool IsEntered => _current == this;

    public HostScope Enter()
    {
        var previous = new HostScope(_current, SynchronizationContext.Current, ExecutionContext.Capture());
        _current = this;
        SynchronizationContext.SetSynchronizationContext(_synchronization);
        if (_executionContext != null)
            ExecutionContext.Restore(_executionContext);
        return previous;
    }

    /// <summary>Refuses to let another thread, which works for this host, change its objects.</summary>
    public void CheckThread()
    {
        if (_current != this && Inherited.Value == this)
            throw new InvalidOperationException("Only the host's own thread may change its objects; await SwitchToMainThread, or hand the work over with Post.");
    }

    internal static void Leave(HostContext? previous) => _current = previous;
}

/// <summary>Gives the thread back to those who had it before.</summary>
public readonly struct HostScope : IDisposable
{
    private readonly HostContext? _host;
    private readonly SynchronizationContext? _synchronization;
    private readonly ExecutionContext? _executionContext;

    internal HostScope(HostContext? host, SynchronizationContext? synchronization, ExecutionContext? surroundings) =>
        (_host, _synchronization, _executionContext) = (host, synchronization, surroundings);

    public void Dispose()
    {
        if (_executionContext != null)
            ExecutionContext.Restore(_executionContext);
        SynchronizationContext.SetSynchronizationContext(_synchronization);
        HostContext.Leave(_host);
    }
}
