using Engine;
using Engine.Services;

namespace Qel.Modules;

/// <summary>An object that a host keeps in a file of its data folder, written atomically.</summary>
internal sealed class JsonFile<T>(EngineHost host, string name) where T : class, new()
{
    private readonly string _path = Path.Combine(host.DataFolder, name);
    private bool _isUnreadable;

    /// <summary>What the file holds, or a new object.</summary>
    public T Read()
    {
        T? content = null;
        _isUnreadable = !TryAccess(() => content = SafeFile.Read<T>(_path));
        return content ?? new T();
    }

    /// <summary>Writes the object; false when that failed and the file is as it was. One that could not be read is never overwritten.</summary>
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
