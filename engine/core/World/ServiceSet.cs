using System.Runtime.CompilerServices;
using Logging;

namespace Engine.Services;

/// <summary>Type-indexed service locator: holds one instance of each class that code requests from a host or scene. Thread-safe.</summary>
internal sealed class ServiceSet<TOwner>(TOwner owner) : IDisposable
{
    private readonly Lock _lock = new();
    private object?[] _services = [];

    /// <param name="make">Creates the instance on first use.</param>
    public T Get<T>(Func<TOwner, T> make) where T : class
    {
        var (services, index) = (_services, ServiceIndex<T>.Value);
        // Only a service of this type can have this index, so the cast does not need a check.
        return index < services.Length && services[index] is { } known ? Unsafe.As<T>(known) : Create(make, index);
    }

    public void Dispose()
    {
        foreach (var service in _services)
        {
            try
            {
                (service as IDisposable)?.Dispose();
            }
            catch (Exception error)
            {
                Log.Current.Write(error);
            }
        }
    }

    private T Create<T>(Func<TOwner, T> make, int index) where T : class
    {
        lock (_lock)
        {
            if (index < _services.Length && _services[index] is { } known)
                return (T)known;
            // This comes first because it may create other services and replace the array.
            var created = make(owner);
            if (index >= _services.Length)
                Array.Resize(ref _services, index + 1);
            _services[index] = created;
            return created;
        }
    }
}

/// <summary>Gives each type of service an index that is unique in the process.</summary>
internal static class ServiceIndex
{
    private static int _count;

    public static int Next() => Interlocked.Increment(ref _count) - 1;
}

internal static class ServiceIndex<T>
{
    public static readonly int Value = ServiceIndex.Next();
}
