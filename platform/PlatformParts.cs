using Engine;

namespace Orvalis.Platform;

/// <summary>A container of all services of a platform, found by their types. They are disposed of together, the latest first.</summary>
internal sealed class PlatformParts(EngineHost host) : IDisposable
{
    private readonly List<object> _parts = [];
    private readonly HashSet<object> _ended = new(ReferenceEqualityComparer.Instance);

    public T Add<T>(T part) where T : class
    {
        _parts.Add(part);
        return part;
    }

    public T? Find<T>() where T : class => _parts.OfType<T>().FirstOrDefault();

    /// <summary>Ends one part before its turn.</summary>
    public void End<T>() where T : class
    {
        if (Find<T>() is { } part)
            End(part);
    }

    public void Dispose()
    {
        for (var i = _parts.Count - 1; i >= 0; i--)
            End(_parts[i]);
    }

    private void End(object part)
    {
        if (part is IDisposable ending && _ended.Add(part))
            host.Raise(ending.Dispose, part);
    }
}
