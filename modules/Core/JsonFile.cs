using Engine;
using Engine.Services;

namespace Qel.Modules;

/// <summary>An object that is stored as a JSON file in the data folder of a host. Files are written atomically.</summary>
internal sealed class JsonFile<T>(EngineHost host, string name) where T : class, new()
{
    private readonly string _path = Path.Combine(host.DataFolder, name);
    private bool _isUnreadable;

    /// <summary>Returns the stored object, or a new one if there is none or the file cannot be read.</summary>
    public T Read()
    {
        T? content = null;
        _isUnreadable = !TryAccess(() => content = SafeFile.Read<T>(_path));
        return content ?? new T();
    }

    /// <summary>Writes the file. If this fails, returns false and leaves the file unchanged. Never overwrites a file that could not be read.</summary>
    public bool Write(T content) => !_isUnreadable && TryAccess(() => SafeFile.WriteJson(_path, content));

    private bool TryAccess(Action access)
    {
        try
        {
            access();
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            host.Report(error, name);
            return false;
        }
    }
}
