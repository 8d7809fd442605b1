using Engine.Services;
using Logging;

namespace Orvalis.Platform.Persistence;

/// <summary>Keeps one object as JSON in a file, or several in files below a folder.</summary>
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
    /// What the file holds, or the type's default when it cannot be had. Whatever a stored record gains needs a default or a
    /// <c>?</c>: without one, accounts and other files of the former version cannot be read.
    /// </summary>
    public T? Read<T>(string? filepath = null) => Read(filepath, typeof(T)) is T content ? content : default;

    /// <summary>What the file holds as a type that is known only at run time, or null when it cannot be had.</summary>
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
            Logger.LogError(nameof(FilePersistency), $"Could not read {path}; it stays as it is.", error);
            return null;
        }
    }

    /// <summary>Puts an object in the place of the file, or says why it could not.</summary>
    public bool Write(object obj) => Write(null, obj);

    /// <inheritdoc cref="Write(object)"/>
    /// <param name="failed">Hears why; without it the log does.</param>
    public bool Write(string? filepath, object obj, Action<string>? failed = null)
    {
        var path = GetPath(filepath);
        // Never overwrites what could not be read: nobody knows yet what would be lost.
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
