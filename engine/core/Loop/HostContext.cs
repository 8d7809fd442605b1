namespace Engine.Loop;

/// <summary>Knows for which host the running code works, on whatever thread.</summary>
internal sealed class HostContext
{
    private static readonly AsyncLocal<EngineHost?> Inherited = new();

    [ThreadStatic]
    private static EngineHost? _current;

    private readonly EngineHost _host;
    private readonly ExecutionContext? _surroundings;

    /// <summary>Made once, so that frames need not make anything.</summary>
    public HostContext(EngineHost host)
    {
        _host = host;
        var former = Inherited.Value;
        Inherited.Value = host;
        _surroundings = ExecutionContext.Capture();
        Inherited.Value = former;
    }

    public static EngineHost? Current => _current ?? Inherited.Value;

    /// <summary>Whether this thread runs the host's own code now.</summary>
    public bool Entered => _current == _host;

    public HostScope Enter(SynchronizationContext work)
    {
        var former = new HostScope(_current, SynchronizationContext.Current, ExecutionContext.Capture());
        _current = _host;
        SynchronizationContext.SetSynchronizationContext(work);
        if (_surroundings != null)
            ExecutionContext.Restore(_surroundings);
        return former;
    }

    /// <summary>Refuses to let another thread, which works for this host, change its objects.</summary>
    public void CheckThread()
    {
        if (_current != _host && Inherited.Value == _host)
            throw new InvalidOperationException("Only the host's own thread may change its objects; await SwitchToMainThread, or hand the work over with Post.");
    }

    internal static void Leave(EngineHost? former) => _current = former;
}

/// <summary>Gives the thread back to those who had it before.</summary>
public readonly struct HostScope : IDisposable
{
    private readonly EngineHost? _host;
    private readonly SynchronizationContext? _synchronization;
    private readonly ExecutionContext? _surroundings;

    internal HostScope(EngineHost? host, SynchronizationContext? synchronization, ExecutionContext? surroundings) =>
        (_host, _synchronization, _surroundings) = (host, synchronization, surroundings);

    public void Dispose()
    {
        if (_surroundings != null)
            ExecutionContext.Restore(_surroundings);
        SynchronizationContext.SetSynchronizationContext(_synchronization);
        HostContext.Leave(_host);
    }
}
