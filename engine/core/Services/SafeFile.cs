using System.Text;
using Logging;
using Newtonsoft.Json;

namespace Engine.Services;

/// <summary>Atomic writes: files that a crash cannot damage and only the player's own account can read.</summary>
public static class SafeFile
{
    /// <summary>The object that a file holds as JSON, or the type's default when there is none. A file that makes no sense is put aside for those who can mend it.</summary>
    /// <exception cref="IOException">The file is out of reach; so it is when access is denied.</exception>
    public static T? Read<T>(string path)
    {
        if (!File.Exists(path))
            return default;
        try
        {
            return TolerantReader.Read<T>(File.ReadAllText(path));
        }
        catch (JsonException error)
        {
            File.Move(path, path + ".damaged", overwrite: true);
            Logger.LogError(nameof(SafeFile), $"Could not read {path}; it now ends in .damaged.", error);
            return default;
        }
    }

    /// <summary>Puts a text in the place of a file; who reads it meanwhile gets the old text or the new one.</summary>
    public static void Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    public static void Write(string path, ReadOnlySpan<byte> bytes)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        var neighbour = $"{path}.{Guid.NewGuid():n}";
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        try
        {
            using (var file = new FileStream(neighbour, options))
            {
                file.Write(bytes);
                file.Flush(flushToDisk: true);
            }
            File.Move(neighbour, path, overwrite: true);
        }
        finally
        {
            File.Delete(neighbour);
        }
    }
}
