using System.Collections.Concurrent;

namespace Engine.Services;

/// <summary>Holds one instance of each class that code of a host asks for, and the host's own folder.</summary>
internal sealed class ServiceSet(string? folder) : IDisposable
{
    private const int DeletionTries = 100;

    private readonly ConcurrentDictionary<Type, object> _services = new();
    private readonly Lazy<DirectoryInfo> _ownFolder = new(static () => Directory.CreateTempSubdirectory("engine-"));

    /// <summary>The folder that was given, or one that goes with the host.</summary>
    public string Folder => folder ?? _ownFolder.Value.FullName;

    public T Get<T>() where T : class, new() => (T)_services.GetOrAdd(typeof(T), static _ => new T());

    public void Dispose()
    {
        foreach (var service in _services.Values)
            (service as IDisposable)?.Dispose();
        if (_ownFolder.IsValueCreated)
            DeleteOwnFolder();
    }

    private void DeleteOwnFolder()
    {
        for (var tries = 1; ; tries++)
        {
            try
            {
                _ownFolder.Value.Delete(recursive: true);
                return;
            }
            catch (IOException) when (tries < DeletionTries)
            {
                // Another thread is just writing its last file.
                Thread.Sleep(10);
            }
        }
    }
}
