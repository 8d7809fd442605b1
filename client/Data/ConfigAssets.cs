using Engine.Graphics;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;

namespace Taloran.Client.Data;

/// <summary>Provides names and images for arenas and chests, which the servers only identify by number or id.</summary>
public static class ConfigAssets
{
    extension(ArenaData arena)
    {
        public ArenaInfoData? ArenaInfo => ClientDatasets.Instance.Arenas.Find(arena.Number);

        public string Name => arena.ArenaInfo?.ArenaName ?? "";

        public Sprite? ArenaBackground => arena.ArenaInfo?.Sprite;
    }

    extension(Chest chest)
    {
        public ChestData? ChestData => ClientDatasets.Instance.Chests.Find(chest.ChestId);
    }

    extension(StoreConfig)
    {
        /// <summary>The ids of the products that are sold for real money.</summary>
        public static IEnumerable<string> IapIds =>
            ClientDatasets.Instance.Orders.Select(static order => order.OrderProductId).Where(static id => id.Length > 0);
    }
}
