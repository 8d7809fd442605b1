using System.Security.Cryptography;
using Engine.Services;
using Logging;

namespace Orvalis.Platform.Persistence;

/// <summary>A random key that an install makes for itself and nobody else may read.</summary>
internal sealed class PrivateFile(string path, int size)
{
    private byte[]? _bytes;
    private bool _isKept;

    /// <summary>The same bytes at every start, as soon as the file can be written.</summary>
    public byte[] Bytes
    {
        get
        {
            if (!_isKept)
                Load();
            return _bytes!;
        }
    }

    private void Load()
    {
        try
        {
            if (_bytes == null && File.Exists(path) && Read() is { } known && known.Length == size)
                _bytes = known;
            else
                SafeFile.Write(path, Convert.ToBase64String(_bytes ??= RandomNumberGenerator.GetBytes(size)));
            _isKept = true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            _bytes ??= RandomNumberGenerator.GetBytes(size);
            // Never replaces what could not be read; it may be readable another time.
            _isKept = File.Exists(path);
            Logger.LogWarn(nameof(PrivateFile), $"{path} is out of reach; what it protects would end with this session: {error.Message}");
        }
    }

    private byte[]? Read()
    {
        try
        {
            return Convert.FromBase64String(File.ReadAllText(path));
        }
        catch (FormatException)
        {
            return null;
        }
    }
}
