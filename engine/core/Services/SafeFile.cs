using System.Text;
using Logging;
using Newtonsoft.Json;

namespace Engine.Services;

/// <summary>Atomic writes: a crash cannot damage these files. Except on Windows, only the current user can read them.</summary>
public static class SafeFile
{
    /// <summary>
    /// Reads an object from a JSON file. Returns the type's default if there is no such file. If the file is damaged, it is kept under
    /// another name for repairs, and its previous version is read instead if there is one.
    /// </summary>
    /// <exception cref="IOException">The file cannot be read.</exception>
    /// <exception cref="UnauthorizedAccessException">Access to the file is denied.</exception>
    public static T? Read<T>(string path) => Read(path, typeof(T)) is T content ? content : default;

    /// <summary>Like <see cref="Read{T}(string)"/>, for a type that is only known at run time.</summary>
    public static object? Read(string path, Type type)
    {
        while (File.Exists(path))
        {
            try
            {
                var text = "";
                Retry(() => text = File.ReadAllText(path));
                // A failing disk or a power cut can also leave a file that is empty or only contains zeros.
                return TolerantReader.Read(text, type) ?? throw new JsonException("The file has no content.");
            }
            catch (JsonException error)
            {
                File.Copy(path, path + ".damaged", overwrite: true);
                if (File.Exists(GetBackupPath(path)))
                    File.Move(GetBackupPath(path), path, overwrite: true);
                else
                    File.Delete(path);
                Logger.LogError(nameof(SafeFile), $"Could not read {path}; it has been copied to a file ending in .damaged.", error);
            }
        }
        return null;
    }

    /// <summary>Writes an object to a JSON file, for <see cref="Read{T}"/>. Keeps the previous version of the file as a backup.</summary>
    public static void WriteJson(string path, object content, JsonSerializerSettings? settings = null) =>
        Write(path, Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(content, Formatting.Indented, settings)), GetBackupPath(path));

    /// <summary>Deletes a file and the backup from <see cref="WriteJson"/>, so that <see cref="Read{T}"/> cannot restore its contents.</summary>
    public static void Delete(string path) => Retry(() =>
    {
        File.Delete(GetBackupPath(path));
        File.Delete(path);
    });

    /// <summary>Replaces the text of a file. Code that reads the file at the same time gets either the old or the new text.</summary>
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
            // Not File.Replace: on Windows, the file would not exist for a moment.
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

    /// <summary>Retries an operation that another window of the game or a virus scanner may block for a moment.</summary>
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
