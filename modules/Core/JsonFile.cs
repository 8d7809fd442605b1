using Engine;
using Engine.Services;
using Newtonsoft.Json;

namespace Qel.Modules;

/// <summary>An object that a host keeps in a file of its data folder, whole whatever happens.</summary>
internal sealed class JsonFile<T>(EngineHost host, string name) where T : class, new()
{
    private readonly string _path = Path.Combine(host.DataFolder, name);

    /// <summary>What the file holds, or a new object; a file that makes no sense is put aside.</summary>
    public T Read()
    {
        if (!File.Exists(_path))
            return new T();
        try
        {
            return JsonConvert.DeserializeObject<T>(File.ReadAllText(_path)) ?? new T();
        }
        catch (JsonException error)
        {
            host.Report(error, name);
            File.Move(_path, _path + ".damaged", overwrite: true);
            return new T();
        }
    }

    /// <summary>Whether the object could be written down; if not, the file is as it was.</summary>
    public bool Write(T content)
    {
        try
        {
            SafeFile.Write(_path, JsonConvert.SerializeObject(content, Formatting.Indented));
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            host.Report(error, name);
            return false;
        }
    }
}
