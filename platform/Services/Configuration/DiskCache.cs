using System.Security.Cryptography;
using Engine.Services;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Configuration;

/// <summary>An encrypted cache for the scopes of one account. Each scope has its own file.</summary>
/// <param name="secret">A key of 32 bytes, followed by an initialisation vector of 16 bytes.</param>
/// <param name="version">The version of the game. Files from another version are deleted when they are read.</param>
internal sealed class DiskCache(string folder, byte[] secret, string version, IPlatformLogger logger)
{
    private const int KeySize = 32, VectorSize = 16;

    private readonly Lock _lock = new();
    private Task _lastTask = Task.CompletedTask;

    public bool Exists => Directory.Exists(folder);

    /// <summary>
    /// Opens the cache with the build's secret, or with one that this install generates if the build has none. Returns null if
    /// the build's secret is invalid.
    /// </summary>
    /// <param name="keyFolder">The folder for the secret that this install generates.</param>
    public static DiskCache? Open(string folder, string keyFolder, string version, IPlatformLogger logger)
    {
        if (BuildSettings.ConfigurationSecret is not { Key: null, Vector: null } and var (key, vector))
        {
            var secret = new byte[KeySize + VectorSize];
            if (Convert.TryFromBase64String(key ?? "", secret, out var keySize) && keySize == KeySize &&
                Convert.TryFromBase64String(vector ?? "", secret.AsSpan(KeySize), out var vectorSize) && vectorSize == VectorSize)
                return new DiskCache(folder, secret, version, logger);
            logger.LogError("[Configuration][Source=DiskCache] The cache is off: ORVALIS_CONFIGURATION_KEY must contain 32 bytes in Base64, and ORVALIS_CONFIGURATION_IV 16 bytes.");
            return null;
        }
        return new DiskCache(folder, new KeyFile(Path.Combine(keyFolder, "configuration.key"), KeySize + VectorSize).Bytes, version, logger);
    }

    /// <summary>Runs work on another thread as soon as all earlier work is done.</summary>
    public Task Enqueue(Action work)
    {
        lock (_lock)
            return _lastTask = _lastTask.ContinueWith(_ => work(), TaskScheduler.Default);
    }

    /// <summary>Reads a scope from its file.</summary>
    /// <exception cref="StaleException">Another version of the game wrote the file. It has been deleted.</exception>
    public JObject Read(string scope)
    {
        var path = GetPath(scope);
        using var cipher = CreateCipher();
        using var decipher = cipher.CreateDecryptor();
        using var stream = new CryptoStream(File.OpenRead(path), decipher, CryptoStreamMode.Read);
        // Does not convert strings that look like dates.
        using var reader = new JsonTextReader(new StreamReader(stream)) { DateParseHandling = DateParseHandling.None };
        var file = JObject.Load(reader);
        if (file["rawScope"] is not JObject content || file["version"] is not { } written)
            return file;
        if (!Version.TryParse((string?)written, out var storedVersion)
            || (Version.TryParse(version, out var currentVersion) && storedVersion == currentVersion))
            return content;
        stream.Close();
        File.Delete(path);
        throw new StaleException();
    }

    public void Write(IReadOnlyList<ConfigScope> scopes)
    {
        foreach (var scope in scopes)
        {
            try
            {
                using var cipher = CreateCipher();
                var text = JsonConvert.SerializeObject(new { rawScope = scope.RawScope, version });
                SafeFile.Write(GetPath(scope.ScopeName), cipher.EncryptCbc(System.Text.Encoding.UTF8.GetBytes(text), cipher.IV));
                logger.LogInfo($"[Configuration][Source=DiskCache] Stored config of scope {scope.ScopeName}");
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                logger.LogError(error, "[Configuration][Source=DiskCache] Could not store a scope.");
            }
        }
    }

    public void Clean()
    {
        if (Exists)
            Directory.Delete(folder, recursive: true);
        logger.LogInfo("[Configuration] Disk Cache Cleaned");
    }

    private string GetPath(string scope) => Path.Combine(folder, scope);

    private Aes CreateCipher()
    {
        var cipher = Aes.Create();
        cipher.Key = secret[..KeySize];
        cipher.IV = secret[KeySize..];
        return cipher;
    }
}

internal sealed class StaleException() : Exception("The game version does not match.");
