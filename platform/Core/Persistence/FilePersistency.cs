using Engine.Services;
using Logging;

namespace Orvalis.Platform.Persistence;

/// <summary>Stores one object as a JSON file, or several objects as files in a folder.</summary>
public sealed class FilePersistency
{
    private readonly string _path;
    private readonly HashSet<string> _unreadable = [];

    public FilePersistency(string filepath)
    {
        if (string.IsNullOrEmpty(filepath) || filepath.IndexOfAny(Path.GetInvalidPathChars()) >= 0)
            throw new ArgumentException($"Error trying to create new FilePersistency with parameters: filepath: `{filepath}`");
        _path = filepath;
    }

    /// <summary>
    /// Reads the file, or returns the type's default if that fails. If you add a constructor parameter to a stored record, give it
    /// a default value or a <c>?</c>. Otherwise, files from older versions may no longer be readable.
    /// </summary>
    public T? Read<T>(string? filepath = null) => Read(filepath, typeof(T)) is T content ? content : default;

    /// <summary>Reads the file as a type that is only known at run time, or returns null if that fails.</summary>
    public object? Read(Type type) => Read(null, type);

    /// <inheritdoc cref="Read(Type)"/>
    public object? Read(string? filepath, Type type)
    {
        var path = GetPath(filepath);
        try
        {
            var content = SafeFile.Read(path, type);
            _unreadable.Remove(path);
            return content;
        }
        catch (Exception error) when (IsAccessError(error))
        {
            _unreadable.Add(path);
            Logger.LogError(nameof(FilePersistency), $"Could not read {path}, so it will not be overwritten.", error);
            return null;
        }
    }

    /// <summary>Replaces the contents of the file. Returns false if that fails.</summary>
    public bool Write(object obj) => Write(null, obj);

    /// <inheritdoc cref="Write(object)"/>
    /// <param name="failed">Receives the error if the file cannot be written. Without it, the error is logged.</param>
    public bool Write(string? filepath, object obj, Action<string>? failed = null)
    {
        var path = GetPath(filepath);
        // Never overwrites a file that could not be read: its contents would be lost.
        if (_unreadable.Contains(path))
            return false;
        return Try(path, "write", () => SafeFile.WriteJson(path, obj, PlatformJson.Settings), failed);
    }

    public bool Delete(string? filepath = null)
    {
        var path = GetPath(filepath);
        return Try(path, "delete", () =>
        {
            SafeFile.Delete(path);
            _unreadable.Remove(path);
        });
    }

    private static bool Try(string path, string operation, Action action, Action<string>? failed = null)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception error) when (IsAccessError(error))
        {
            if (failed != null)
                failed(error.Message);
            else
                Logger.LogWarn(nameof(FilePersistency), $"Could not {operation} {path}: {error.Message}");
            return false;
        }
    }

    private static bool IsAccessError(Exception error) => error is IOException or UnauthorizedAccessException;

    private string GetPath(string? filepath) => filepath == null ? _path : $"{_path}/{filepath}";
}
