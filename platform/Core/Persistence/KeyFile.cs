using System.Security.Cryptography;
using Engine.Services;
using Logging;

namespace Orvalis.Platform.Persistence;

/// <summary>
/// A random key that each install generates for itself. Except on Windows, other users of the device cannot read its file.
/// </summary>
internal sealed class KeyFile(string path, int size)
{
    private byte[]? _bytes;
    private bool _isSaved;

    /// <summary>The same key at every start, provided that its file can be written and read.</summary>
    public byte[] Bytes
    {
        get
        {
            if (!_isSaved)
                Load();
            return _bytes!;
        }
    }

    private void Load()
    {
        try
        {
            if (_bytes == null && File.Exists(path) && Read() is { } stored && stored.Length == size)
                _bytes = stored;
            else
                SafeFile.Write(path, Convert.ToBase64String(_bytes ??= RandomNumberGenerator.GetBytes(size)));
            _isSaved = true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            _bytes ??= RandomNumberGenerator.GetBytes(size);
            // Never replaces a file that could not be read: it may be readable next time.
            _isSaved = File.Exists(path);
            Logger.LogWarn("PrivateFile", $"Can't access {path}; data encrypted in this session can't be read later: {error.Message}");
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
