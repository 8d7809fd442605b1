using Engine;
using Engine.Graphics;
using Logging;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;

namespace Taloran.Sample.Animators;

/// <summary>Still pictures that artists try out in place of troops' animations. They stay when the sandbox is opened anew.</summary>
public sealed class FlipTextures
{
    private const string LogTag = "FlipTextures";

    private readonly Dictionary<string, Sprite> _sprites = [];
    private string[] _keys = [];
    private FlipTextureLoader _loader = null!;

    /// <summary>The pictures of the current host.</summary>
    public static FlipTextures Instance => EngineHost.Current!.Service<FlipTextures>();

    /// <summary>Takes over the pictures that are kept on this machine.</summary>
    public void Initialize(IEnumerable<TroopData> troops, FlipTextureLoader loader)
    {
        _loader = loader;
        _keys = [.. troops.SelectMany(static troop => new[] { MakeKey(troop, down: false), MakeKey(troop, down: true) })];
        foreach (var key in _keys)
        {
            if (loader.Load(key) is { } sprite && _sprites.TryAdd(key, sprite))
                Logger.LogInfo(LogTag, $"Loaded local sprite {key}.");
        }
    }

    /// <summary>Shows the pictures on all troops that join a battle from now on.</summary>
    public static void Bind(State state) => state.OnAddedEntity += static entity =>
    {
        if (entity is TroopEntity)
            entity.Object.Add<FlipAnimator>();
    };

    /// <summary>Fetches all pictures anew from the machine that shares them.</summary>
    public Task Reload()
    {
        _sprites.Clear();
        _loader.Clear();
        return Task.WhenAll(_keys.Select(Download));
    }

    /// <summary>The picture of a troop that looks up or down the field as it does now, or null.</summary>
    public Sprite? Get(TroopEntity troop) => _sprites.GetValueOrDefault(MakeKey(troop.Data, troop.Direction.Z < 0));

    private async Task Download(string key)
    {
        Logger.LogInfo(LogTag, $"Trying to download {key}.");
        var (sprite, error) = await _loader.Download(key);
        if (sprite == null)
        {
            Logger.LogWarn(LogTag, $"Failed to download {key}: {error}.");
            return;
        }
        _sprites.TryAdd(key, sprite);
        Logger.LogInfo(LogTag, $"Downloaded {key}.");
    }

    private static string MakeKey(TroopData troop, bool down) =>
        $"{troop.Name.ToLowerInvariant().Replace("troopdata", "")}_{(down ? "down" : "up")}";
}
