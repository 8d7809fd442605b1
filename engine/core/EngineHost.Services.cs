using System.Collections.Concurrent;
using Engine.Phone;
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

    /// <summary>Sends requests to other machines.</summary>
    public WebTraffic Web => field ??= new WebTraffic(Settings.Web);

    /// <summary>Files that come with the program and are read as they are.</summary>
    public Resources Resources => field ??= new Resources(Settings.ResourcesFolder ?? Path.Combine(ContentFolder.Path, "resources"));

    /// <summary>The program as its system sees it.</summary>
    public Application Application { get; }

    /// <summary>What runs once at the start of the program.</summary>
    public StartUp StartUp { get; }

    /// <summary>The classes that a phone's system would offer.</summary>
    public PhoneClasses Phone { get; }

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
