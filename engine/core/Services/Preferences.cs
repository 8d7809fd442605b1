using System.Collections.Concurrent;
using System.Globalization;
using Logging;

namespace Engine.Services;

/// <summary>Key-value store: small values that a player's machine remembers. They are kept in memory; <see cref="Save"/> writes them down. Any thread may use them.</summary>
public sealed class Preferences
{
    private readonly string _path;
    private readonly ConcurrentDictionary<string, string> _values;
    private readonly Lock _saveLock = new();

    // Keys that were set or deleted since the last save.
    private readonly ConcurrentDictionary<string, bool> _changes = [];
    private volatile string? _saveError;

    /// <param name="path">The file that keeps them; it need not be there yet.</param>
    public Preferences(string path)
    {
        _path = path;
        _values = new ConcurrentDictionary<string, string>(SafeFile.Read<Dictionary<string, string>>(path) ?? []);
    }

    /// <summary>Why they could not be written down the last time, such as a full disk; null when all is well.</summary>
    public string? SaveError => _saveError;

    public bool Has(string key) => _values.ContainsKey(key);

    public string Get(string key, string defaultValue = "") => _values.TryGetValue(key, out var value) ? value : defaultValue;

    /// <summary>A number, or another one when there is none under the key.</summary>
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

    /// <summary>Writes them to the disk, which takes its time, unless nothing has changed. When that fails, <see cref="SaveError"/> says why, and the next call tries again.</summary>
    public void Save()
    {
        lock (_saveLock)
        {
            if (_changes.IsEmpty && File.Exists(_path))
                return;
            var changes = _changes.Keys;
            try
            {
                // Another window of the game may have written since.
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
                Logger.LogWarn(nameof(Preferences), $"Nothing can be written down: {error.Message}");
            }
        }
    }
}
