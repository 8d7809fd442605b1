using System.Buffers.Binary;
using System.IO.Compression;
using System.Text;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Services;

namespace Taloran.Sample.Animators;

/// <summary>Downloads and caches images that a computer shares on the local network.</summary>
public sealed class FlipTextureLoader : Component
{
    private const float PixelsPerUnit = 100;
    private const string LoadError = "Unable to load texture from content.";

    private CancellationTokenSource _cancellation = new();

    [Authored]
    private string _shareAddress = null!;

    [Authored]
    private string _sessionId = null!;

    private string LocalPath => Path.Combine(Host.DataFolder, "FlipTextures");

    /// <summary>Returns a cached image, or null if it is missing or damaged.</summary>
    public Sprite? Load(string key)
    {
        try
        {
            var path = Path.Combine(LocalPath, key);
            return File.Exists(path) && IsComplete(File.ReadAllBytes(path)) ? Sprite.FromFile(path, PixelsPerUnit) : null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    /// <summary>Downloads and caches an image. Returns either the image or an error message.</summary>
    public async Task<(Sprite? Sprite, string? Error)> Download(string key)
    {
        var address = $"{_shareAddress}{key}.png?ssid={_sessionId}&fid={_sessionId}&path=%2F&filename={key}.png&openfolder=normal&ep=";
        var token = _cancellation.Token;
        var response = await Host.Web.Send(new WebRequest("GET", new Uri(address)), token);
        token.ThrowIfCancellationRequested();
        if (response.Error != null)
            return (null, response.Error);
        if (!IsComplete(response.Body))
            return (null, LoadError);
        Directory.CreateDirectory(LocalPath);
        await File.WriteAllBytesAsync(Path.Combine(LocalPath, key), response.Body, token);
        return Load(key) is { } sprite ? (sprite, null) : (null, LoadError);
    }

    /// <summary>Deletes all cached images and cancels all downloads.</summary>
    public void Clear()
    {
        _cancellation.Cancel();
        _cancellation = new CancellationTokenSource();
        if (Directory.Exists(LocalPath))
            Directory.Delete(LocalPath, recursive: true);
    }

    protected override void OnDestroyed() => _cancellation.Cancel();

    /// <summary>Whether the data is a complete PNG image whose pixels can be decompressed.</summary>
    private static bool IsComplete(byte[] image)
    {
        if (ImagePage.ReadInfo("", image) == null)
            return false;
        using var pixels = new MemoryStream();
        // PNG chunks follow the signature. Each has a length, a type, its data and a CRC.
        for (var position = 8L; position + 12 <= image.Length;)
        {
            var (size, kind) = (BinaryPrimitives.ReadUInt32BigEndian(image.AsSpan((int)position)), Encoding.ASCII.GetString(image, (int)position + 4, 4));
            if (kind == "IEND")
                return CanDecompress(pixels);
            if (position + 12 + size > image.Length)
                return false;
            if (kind == "IDAT")
                pixels.Write(image, (int)position + 8, (int)size);
            position += 12 + size;
        }
        return false;
    }

    private static bool CanDecompress(MemoryStream pixels)
    {
        try
        {
            pixels.Position = 0;
            using var unpacked = new ZLibStream(pixels, CompressionMode.Decompress);
            unpacked.CopyTo(Stream.Null);
            return pixels.Length > 0;
        }
        catch (InvalidDataException)
        {
            return false;
        }
    }
}
