using Engine;

namespace Orvalis.Platform;

/// <summary>Contains all services of a platform. Finds them by type and disposes of them together, newest first.</summary>
internal sealed class ServiceContainer(EngineHost host) : IDisposable
{
    private readonly List<object> _services = [];
    private readonly HashSet<object> _disposed = new(ReferenceEqualityComparer.Instance);

    public T Add<T>(T service) where T : class
    {
        _services.Add(service);
        return service;
    }

    public T? Find<T>() where T : class => _services.OfType<T>().FirstOrDefault();

    /// <summary>Disposes of one service before the others.</summary>
    public void DisposeOf<T>() where T : class
    {
        if (Find<T>() is { } service)
            DisposeOf(service);
    }

    public void Dispose()
    {
        for (var i = _services.Count - 1; i >= 0; i--)
            DisposeOf(_services[i]);
    }

    private void DisposeOf(object service)
    {
        if (service is IDisposable ending && _disposed.Add(service))
            host.Raise(ending.Dispose, service);
    }
}
