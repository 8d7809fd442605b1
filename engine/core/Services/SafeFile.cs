using System.Text;
using Logging;
using Newtonsoft.Json;

namespace Engine.Services;

/// <summary>Atomic writes: files that a crash cannot damage and only the player's own account can read.</summary>
public static class SafeFile
{
    /// <summary>
    /// The object that a file holds as JSON, or the type's default when there is none. A file that makes no sense is put
    /// aside for those who can mend it, and what it held before takes its place.
    /// </summary>
    /// <exception cref="IOException">The file is out of reach; so it is when access is denied.</exception>
    public static T? Read<T>(string path) => Read(path, typeof(T)) is T content ? content : default;

    /// <summary>The same for a type that is known only at run time.</summary>
    public static object? Read(string path, Type type)
    {
        while (File.Exists(path))
        {
            try
            {
                var text = "";
                Retry(() => text = File.ReadAllText(path));
                // A failing disk or a power cut also leaves files that are empty or hold only zeros.
                return TolerantReader.Read(text, type) ?? throw new JsonException("There is nothing in it.");
            }
            catch (JsonException error)
            {
                File.Copy(path, path + ".damaged", overwrite: true);
                if (File.Exists(GetBackupPath(path)))
                    File.Move(GetBackupPath(path), path, overwrite: true);
                else
                    File.Delete(path);
                Logger.LogError(nameof(SafeFile), $"Could not read {path}; a copy of it ends in .damaged.", error);
            }
        }
        return null;
    }

    /// <summary>Puts an object into a file as JSON, for <see cref="Read{T}"/>, and keeps beside it what the file held before.</summary>
    public static void WriteJson(string path, object content, JsonSerializerSettings? settings = null) =>
        Write(path, Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(content, Formatting.Indented, settings)), GetBackupPath(path));

    /// <summary>Deletes a file and what <see cref="WriteJson"/> keeps beside it, so that nothing of it comes back.</summary>
    public static void Delete(string path) => Retry(() =>
    {
        File.Delete(GetBackupPath(path));
        File.Delete(path);
    });

    /// <summary>Puts a text in the place of a file; who reads it meanwhile gets the old text or the new one.</summary>
    public static void Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    public static void Write(string path, ReadOnlySpan<byte> bytes) => Write(path, bytes, backup: null);

    private static void Write(string path, ReadOnlySpan<byte> bytes, string? backup)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        var temporary = $"{path}.{Guid.NewGuid():n}";
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        try
        {
            using (var file = new FileStream(temporary, options))
            {
                file.Write(bytes);
                file.Flush(flushToDisk: true);
            }
            // Not File.Replace: on Windows there is no file at all for a moment.
            Retry(() =>
            {
                if (backup != null && File.Exists(path))
                    File.Copy(path, backup, overwrite: true);
                File.Move(temporary, path, overwrite: true);
            });
        }
        finally
        {
            File.Delete(temporary);
        }
    }

    private static string GetBackupPath(string path) => path + ".old";

    /// <summary>Does what another window of the game or a virus scanner may stand in the way of for a moment.</summary>
    private static void Retry(Action step)
    {
        for (var tries = 1; ; tries++)
        {
            try
            {
                step();
                return;
            }
            catch (Exception error) when (tries < 20 && error is IOException or UnauthorizedAccessException)
            {
                Thread.Sleep(10);
            }
        }
    }
}
