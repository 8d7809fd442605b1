using System.Security.Cryptography;
using Engine.Services;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Orvalis.Platform.Configuration;

/// <summary>Keeps the scopes of one account in files, one for each, that only this build or install can read.</summary>
/// <param name="secret">A key of 32 bytes and an initialisation vector of 16.</param>
/// <param name="version">The version of the game; what another one has written is dropped.</param>
internal sealed class DiskCache(string folder, byte[] secret, string version, IPlatformLogger logger)
{
    public const int SecretSize = 48;

    public bool Exists => Directory.Exists(folder);

    /// <summary>The content of a scope's file.</summary>
    /// <exception cref="StaleException">Another version of the game wrote it; it is gone now.</exception>
    public JObject Read(string scope)
    {
        var path = Find(scope);
        using var cipher = CreateCipher();
        using var decipher = cipher.CreateDecryptor();
        using var stream = new CryptoStream(File.OpenRead(path), decipher, CryptoStreamMode.Read);
        // Texts that look like dates stay as they are.
        using var reader = new JsonTextReader(new StreamReader(stream)) { DateParseHandling = DateParseHandling.None };
        var file = JObject.Load(reader);
        if (file["rawScope"] is not JObject content || file["version"] is not { } written)
            return file;
        if (!Version.TryParse((string?)written, out var known) || (Version.TryParse(version, out var current) && known == current))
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
                SafeFile.Write(Find(scope.ScopeName), cipher.EncryptCbc(System.Text.Encoding.UTF8.GetBytes(text), cipher.IV));
                logger.LogInfo($"[Configuration][Source=DiskCache] Stored config of scope {scope.ScopeName}");
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                logger.LogError("[Configuration][Source=DiskCache] Could not store a scope.", error);
            }
        }
    }

    public void Clean()
    {
        if (Exists)
            Directory.Delete(folder, recursive: true);
        logger.LogInfo("[Configuration] Disk Cache Cleaned");
    }

    private string Find(string scope) => Path.Combine(folder, scope);

    private Aes CreateCipher()
    {
        var cipher = Aes.Create();
        cipher.Key = secret[..32];
        cipher.IV = secret[32..];
        return cipher;
    }
}

internal sealed class StaleException() : Exception("The game version does not match.");
