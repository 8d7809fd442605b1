using System.Collections.Concurrent;

namespace Engine;

public sealed partial class EngineHost
{
    private readonly ConcurrentDictionary<Type, object> _services = new();

    /// <summary>The host's own instance of a class, made when it is first asked for and disposed of with the host.</summary>
    public T Service<T>() where T : class, new() => (T)_services.GetOrAdd(typeof(T), static _ => new T());

    private void DisposeServices()
    {
        foreach (var service in _services.Values)
            (service as IDisposable)?.Dispose();
    }
}
