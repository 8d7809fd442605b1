using System.Security.Cryptography;
using Engine.Services;
using Logging;

namespace Orvalis.Platform.Persistence;

/// <summary>Random bytes that an install makes for itself and nobody else may read.</summary>
internal static class PrivateFile
{
    /// <summary>The bytes in a file, made up when there are none; without a readable file they last for this session.</summary>
    public static byte[] Load(string path, int size)
    {
        var created = RandomNumberGenerator.GetBytes(size);
        try
        {
            if (File.Exists(path) && Read(path) is { } known && known.Length == size)
                return known;
            SafeFile.Write(path, Convert.ToBase64String(created));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Logger.LogWarn(nameof(PrivateFile), $"{path} is out of reach; what it protects ends with this session: {error.Message}");
        }
        return created;
    }

    private static byte[]? Read(string path)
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
