using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Services;

namespace Taloran.Sample.Animators;

/// <summary>Fetches pictures from a machine that shares them on the local network, and keeps them beside the game's content.</summary>
public sealed class FlipTextureLoader : Component
{
    private const float PixelsPerUnit = 100;

    private readonly CancellationTokenSource _cancellation = new();
    private readonly string _localPath = Path.Combine(ContentFolder.Path, "FlipTextures");

    [Authored]
    private string _shareAddress = null!;

    [Authored]
    private string _sessionId = null!;

    /// <summary>A picture that is kept on this machine, or null.</summary>
    public Sprite? Load(string key)
    {
        var path = Path.Combine(_localPath, key);
        return File.Exists(path) ? Sprite.FromFile(path, PixelsPerUnit) : null;
    }

    /// <summary>Fetches a picture and keeps it; answers it or what went wrong.</summary>
    public async Task<(Sprite? Sprite, string? Error)> Download(string key)
    {
        var address = $"{_shareAddress}{key}.png?ssid={_sessionId}&fid={_sessionId}&path=%2F&filename={key}.png&openfolder=normal&ep=";
        var answer = await Host.Web.Send(new WebQuestion("GET", new Uri(address)), _cancellation.Token);
        if (answer.Error != null)
            return (null, answer.Error);
        Directory.CreateDirectory(_localPath);
        await File.WriteAllBytesAsync(Path.Combine(_localPath, key), answer.Body, _cancellation.Token);
        return Load(key) is { } sprite ? (sprite, null) : (null, "Unable to load texture from content.");
    }

    /// <summary>Forgets all pictures, also those that are on their way.</summary>
    public void Clear()
    {
        if (Directory.Exists(_localPath))
            Directory.Delete(_localPath, recursive: true);
    }

    protected override void OnDestroyed() => _cancellation.Cancel();
}
