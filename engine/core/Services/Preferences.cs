using System.Collections.Concurrent;
using System.Globalization;
using Logging;

namespace Engine.Services;

/// <summary>
/// Key-value store for small values on the player's computer. Changes stay in memory until <see cref="Save"/> writes them to disk.
/// Thread-safe.
/// </summary>
public sealed class Preferences
{
    private readonly string _path;
    private readonly ConcurrentDictionary<string, string> _values;
    private readonly Lock _saveLock = new();

    // Keys that were set or deleted since the last save.
    private readonly ConcurrentDictionary<string, bool> _changes = [];
    private volatile string? _saveError;

    /// <param name="path">The file that stores the values. It does not have to exist yet.</param>
    public Preferences(string path)
    {
        _path = path;
        _values = new ConcurrentDictionary<string, string>(SafeFile.Read<Dictionary<string, string>>(path) ?? []);
    }

    /// <summary>The error from the last attempt to save, or null if there was none.</summary>
    public string? SaveError => _saveError;

    public bool Has(string key) => _values.ContainsKey(key);

    public string Get(string key, string defaultValue = "") => _values.TryGetValue(key, out var value) ? value : defaultValue;

    /// <summary>Returns the number for a key, or the default value if there is none.</summary>
    public T Get<T>(string key, T defaultValue) where T : struct, ISpanParsable<T> =>
        _values.TryGetValue(key, out var text) && T.TryParse(text, CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public void Set(string key, string value)
    {
        if (_values.TryGetValue(key, out var previous) && previous == value)
            return;
        _values[key] = value;
        _changes[key] = true;
    }

    public void Set<T>(string key, T value) where T : struct, IFormattable => Set(key, value.ToString(null, CultureInfo.InvariantCulture));

    public void Delete(string key)
    {
        if (_values.TryRemove(key, out _))
            _changes[key] = true;
    }

    public void Clear()
    {
        foreach (var key in _values.Keys)
            Delete(key);
    }

    /// <summary>
    /// Writes all changes to disk, which can take a while. If this fails, <see cref="SaveError"/> contains the reason, and the next call
    /// tries again.
    /// </summary>
    public void Save()
    {
        lock (_saveLock)
        {
            if (_changes.IsEmpty && File.Exists(_path))
                return;
            var changes = _changes.Keys;
            try
            {
                // Reads the file again because another window of the game may have saved other values since it was last read.
                var kept = SafeFile.Read<Dictionary<string, string>>(_path) ?? new(_values);
                foreach (var key in changes)
                {
                    _changes.TryRemove(key, out _);
                    if (_values.TryGetValue(key, out var value))
                        kept[key] = value;
                    else
                        kept.Remove(key);
                }
                SafeFile.WriteJson(_path, kept);
                _saveError = null;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                foreach (var key in changes)
                    _changes[key] = true;
                _saveError = error.Message;
                Logger.LogWarn(nameof(Preferences), $"Could not save preferences: {error.Message}");
            }
        }
    }
}
