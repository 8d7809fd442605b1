using System.Diagnostics.CodeAnalysis;
using System.Security.Cryptography;
using System.Text;

namespace Orvalis.Platform.Persistence;

/// <summary>Encrypts secrets (AES-GCM) before they go into files: only who can read this device's own key can read them.</summary>
/// <param name="folder">Where the key lies; one is made at the first use.</param>
public sealed class ProtectedText(string folder)
{
    private const string Mark = "protected:";
    private const int NonceSize = 12;
    private const int TagSize = 16;

    private readonly PrivateFile _key = new(Path.Combine(folder, "device.key"), size: 32);

    public string Protect(string text)
    {
        if (text.Length == 0)
            return text;
        using var cipher = new AesGcm(_key.Bytes, TagSize);
        var plain = Encoding.UTF8.GetBytes(text);
        var written = new byte[NonceSize + TagSize + plain.Length];
        RandomNumberGenerator.Fill(written.AsSpan(0, NonceSize));
        cipher.Encrypt(written.AsSpan(0, NonceSize), plain, written.AsSpan(NonceSize + TagSize), written.AsSpan(NonceSize, TagSize));
        return Mark + Convert.ToBase64String(written);
    }

    /// <summary>Reads what <see cref="Protect"/> wrote, and a plain text as it stands; fails for what another device has written.</summary>
    public bool TryRead(string text, [NotNullWhen(true)] out string? plain)
    {
        plain = text;
        if (!text.StartsWith(Mark, StringComparison.Ordinal))
            return true;
        try
        {
            using var cipher = new AesGcm(_key.Bytes, TagSize);
            var written = Convert.FromBase64String(text[Mark.Length..]);
            var opened = new byte[written.Length - NonceSize - TagSize];
            cipher.Decrypt(written.AsSpan(0, NonceSize), written.AsSpan(NonceSize + TagSize), written.AsSpan(NonceSize, TagSize), opened);
            plain = Encoding.UTF8.GetString(opened);
            return true;
        }
        catch (Exception error) when (error is CryptographicException or FormatException or OverflowException)
        {
            plain = null;
            return false;
        }
    }
}
