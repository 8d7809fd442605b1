using System.IO.Compression;
using System.Text;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Services;
using Engine.Tests;
using Logging;
using Taloran.Client.Game.Animators;
using Taloran.Sample.Animators;
using Taloran.Shared.Game.Entities;
using Preferences = Taloran.Sample.Utils.Preferences;

namespace Taloran.Sample.Tests;

/// <summary>Tests images that are downloaded from another computer, which may send invalid data.</summary>
public sealed class FlipTextureTests : IWebClient, IDisposable
{
    private readonly EngineHost _host;
    private readonly FlipTextureLoader _loader;
    private TaskCompletionSource<WebResponse> _response = new();

    public FlipTextureTests()
    {
        _host = new EngineHost(new HostSettings { Web = this, Log = new Log(null) });
        var library = ContentLibrary.Parse(["<Templates><Template name='Loader'><FlipTextureLoader shareAddress='http://share/' sessionId='abcdefg' /></Template></Templates>"], typeof(FlipTextureLoader).Assembly);
        _loader = _host.Instantiate(library.Template("Loader")).Get<FlipTextureLoader>()!;
    }

    private string CachedFile => Path.Combine(_host.DataFolder, "FlipTextures", "knight_up");

    Task<WebResponse> IWebClient.Send(WebRequest request, CancellationToken token) => _response.Task;

    public void Dispose() => _host.Dispose();

    [Fact]
    public async Task Incomplete_or_damaged_images_are_neither_cached_nor_loaded()
    {
        var image = CreateImage();
        foreach (var response in new[] { "<html>Sign in</html>"u8.ToArray(), image[..^20], Damage(image) })
        {
            Assert.Equal((null, "Unable to load texture from content."), await Download(response));
            Assert.False(File.Exists(CachedFile));
        }
        Assert.NotNull((await Download(image)).Sprite);
        Assert.NotNull(_loader.Load("knight_up"));

        File.WriteAllBytes(CachedFile, Damage(image));
        Assert.Null(_loader.Load("knight_up"));
    }

    [Fact]
    public async Task Clearing_the_image_cache_cancels_downloads()
    {
        var download = _loader.Download("knight_up");
        _loader.Clear();
        _response.SetResult(new WebResponse(200, CreateImage(), null));

        await Assert.ThrowsAsync<OperationCanceledException>(() => download);
        Assert.False(File.Exists(CachedFile));
    }

    [Fact]
    public void Cached_still_image_replaces_a_troops_animation_without_allocations()
    {
        using var game = new TestSandbox();
        var folder = Directory.CreateDirectory(Path.Combine(game.Host.DataFolder, "FlipTextures"));
        File.WriteAllBytes(Path.Combine(folder.FullName, "swordsman_up"), CreateImage());
        Preferences.FlipModeEnabled = true;
        Preferences.Mode = Preferences.PlayMode.Alone;
        Preferences.HomeDeck = new Preferences.Deck { Cards = [new("swordsman", 1, 1), new("archer", 1, 1)] };
        SampleDelegate.Open(game.Host, TestSandbox.Library);
        game.StartBattle();

        var (soldier, archer) = (Find("SwordsmanTroopData"), Find("ArcherTroopData"));
        Assert.Equal("swordsman_up", Path.GetFileName(((ImagePage)Shown(soldier)!.Page).Path));
        Assert.NotNull(Shown(archer));
        Assert.Equal(0, Allocations.Measure(() => FlipTextures.Instance.Get(soldier)));
        Assert.Empty(game.Errors);

        TroopEntity Find(string data) => game.State.FindOne<TroopEntity>(troop => troop.Data.Name == data)!;

        static Sprite? Shown(TroopEntity troop) => troop.Object.GetBelow<TroopAnimator>()!.Get<SpriteRenderer>()!.Sprite;
    }

    private static byte[] Damage(byte[] image)
    {
        var damaged = image.ToArray();
        damaged[image.Length / 2] ^= 0xFF;
        return damaged;
    }

    /// <summary>Returns a PNG image with 16 x 16 transparent pixels. The CRCs of its chunks are wrong, but nothing checks them.</summary>
    private static byte[] CreateImage()
    {
        using var pixels = new MemoryStream();
        using (var packed = new ZLibStream(pixels, CompressionLevel.NoCompression, leaveOpen: true))
            packed.Write(new byte[16 * (1 + 16 * 4)]);
        return
        [
            0x89, .. "PNG\r\n\x1a\n"u8,
            .. CreateChunk("IHDR", [0, 0, 0, 16, 0, 0, 0, 16, 8, 6, 0, 0, 0]), .. CreateChunk("IDAT", pixels.ToArray()), .. CreateChunk("IEND", []),
        ];

        static byte[] CreateChunk(string kind, byte[] data) =>
            [0, 0, (byte)(data.Length >> 8), (byte)data.Length, .. Encoding.ASCII.GetBytes(kind), .. data, 0, 0, 0, 0];
    }

    private Task<(Engine.Graphics.Sprite? Sprite, string? Error)> Download(byte[] response)
    {
        _response = new TaskCompletionSource<WebResponse>();
        _response.SetResult(new WebResponse(200, response, null));
        return _loader.Download("knight_up");
    }
}
