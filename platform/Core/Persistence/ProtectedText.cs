using System.Diagnostics.CodeAnalysis;
using System.Security.Cryptography;
using System.Text;

namespace Orvalis.Platform.Persistence;

/// <summary>Encrypts secrets (AES-GCM) before they are stored. They can only be decrypted with this device's key.</summary>
/// <param name="folder">The folder of the key file, which is created on first use.</param>
public sealed class ProtectedText(string folder)
{
    private const string Prefix = "protected:";
    private const int NonceSize = 12;
    private const int TagSize = 16;

    private readonly KeyFile _key = new(Path.Combine(folder, "device.key"), size: 32);

    public string Protect(string text)
    {
        if (text.Length == 0)
            return text;
        using var cipher = new AesGcm(_key.Bytes, TagSize);
        var plain = Encoding.UTF8.GetBytes(text);
        var encrypted = new byte[NonceSize + TagSize + plain.Length];
        RandomNumberGenerator.Fill(encrypted.AsSpan(0, NonceSize));
        cipher.Encrypt(encrypted.AsSpan(0, NonceSize), plain, encrypted.AsSpan(NonceSize + TagSize), encrypted.AsSpan(NonceSize, TagSize));
        return Prefix + Convert.ToBase64String(encrypted);
    }

    /// <summary>
    /// Decrypts the result of <see cref="Protect"/> and returns other text unchanged. Returns false if the text is damaged or
    /// was encrypted on another device.
    /// </summary>
    public bool TryRead(string text, [NotNullWhen(true)] out string? plain)
    {
        plain = text;
        if (!text.StartsWith(Prefix, StringComparison.Ordinal))
            return true;
        try
        {
            using var cipher = new AesGcm(_key.Bytes, TagSize);
            var encrypted = Convert.FromBase64String(text[Prefix.Length..]);
            var decrypted = new byte[encrypted.Length - NonceSize - TagSize];
            cipher.Decrypt(encrypted.AsSpan(0, NonceSize), encrypted.AsSpan(NonceSize + TagSize), encrypted.AsSpan(NonceSize, TagSize), decrypted);
            plain = Encoding.UTF8.GetString(decrypted);
            return true;
        }
        catch (Exception error) when (error is CryptographicException or FormatException or OverflowException)
        {
            plain = null;
            return false;
        }
    }
}
