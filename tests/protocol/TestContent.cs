using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;

namespace Taloran.Protocol.Tests;

/// <summary>The game's content, loaded once for all tests.</summary>
internal static class TestContent
{
    private static readonly Lazy<GameData> LazyGame = new(GameData.Load);

    public static GameData Game => LazyGame.Value;

    /// <summary>The configuration that servers provide.</summary>
    public static ConfigCollection Configuration
    {
        get
        {
            var config = new ConfigCollection();
            config.Update(static name => EconomyDocuments.Read(name, Game));
            return config;
        }
    }
}
