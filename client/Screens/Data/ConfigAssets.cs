using Engine.Graphics;
using Taloran.Client.Metagame.Config;

namespace Taloran.Client.Data;

/// <summary>How that looks which the servers only know by its number or name.</summary>
public static class ConfigAssets
{
    extension(ArenaData arena)
    {
        public ArenaInfoData? ArenaInfo => ClientDatasets.Instance.Arenas.Find(arena.Number);

        public string Name => arena.ArenaInfo?.ArenaName ?? "";

        public Sprite? ArenaBackground => arena.ArenaInfo?.Sprite;
    }
}
