using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Services;

namespace Taloran.Sample.Animators;

/// <summary>Fetches pictures from a machine that shares them on the local network, and keeps them on this one.</summary>
public sealed class FlipTextureLoader : Component
{
    private const float PixelsPerUnit = 100;

    private readonly CancellationTokenSource _cancellation = new();

    [Authored]
    private string _shareAddress = null!;

    [Authored]
    private string _sessionId = null!;

    private string LocalPath => Path.Combine(Host.DataFolder, "FlipTextures");

    /// <summary>A picture that is kept on this machine, or null.</summary>
    public Sprite? Load(string key)
    {
        var path = Path.Combine(LocalPath, key);
        return File.Exists(path) ? Sprite.FromFile(path, PixelsPerUnit) : null;
    }

    /// <summary>Fetches a picture and keeps it; answers it or what went wrong.</summary>
    public async Task<(Sprite? Sprite, string? Error)> Download(string key)
    {
        var address = $"{_shareAddress}{key}.png?ssid={_sessionId}&fid={_sessionId}&path=%2F&filename={key}.png&openfolder=normal&ep=";
        var answer = await Host.Web.Send(new WebRequest("GET", new Uri(address)), _cancellation.Token);
        if (answer.Error != null)
            return (null, answer.Error);
        Directory.CreateDirectory(LocalPath);
        await File.WriteAllBytesAsync(Path.Combine(LocalPath, key), answer.Body, _cancellation.Token);
        return Load(key) is { } sprite ? (sprite, null) : (null, "Unable to load texture from content.");
    }

    /// <summary>Forgets all pictures, also those that are on their way.</summary>
    public void Clear()
    {
        if (Directory.Exists(LocalPath))
            Directory.Delete(LocalPath, recursive: true);
    }

    protected override void OnDestroyed() => _cancellation.Cancel();
}
