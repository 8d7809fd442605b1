using System.Collections.Concurrent;
using Engine.Services;

namespace Engine;

public sealed partial class EngineHost
{
    private readonly ConcurrentDictionary<Type, object> _services = new();
    private readonly Lazy<DirectoryInfo> _ownFolder = new(static () => Directory.CreateTempSubdirectory("engine-"));

    /// <summary>The folder for what the program keeps; without one in the settings it is gone with the host.</summary>
    public string DataFolder => Settings.DataFolder ?? _ownFolder.Value.FullName;

    /// <summary>What the player's machine remembers.</summary>
    public Preferences Preferences => field ??= new Preferences(Path.Combine(DataFolder, "preferences.json"));

    public IWebClient Web => Settings.Web;

    public IShell Shell => Settings.Shell;

    /// <summary>The host's own instance of a class, made when it is first asked for and disposed of with the host.</summary>
    public T Service<T>() where T : class, new() => (T)_services.GetOrAdd(typeof(T), static _ => new T());

    private void DisposeServices()
    {
        foreach (var service in _services.Values)
            (service as IDisposable)?.Dispose();
        if (_ownFolder.IsValueCreated)
            _ownFolder.Value.Delete(recursive: true);
    }
}
