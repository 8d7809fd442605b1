using Newtonsoft.Json.Linq;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Config;

/// <summary>
/// The server's configuration of prices, rewards and progress. Updates change the existing objects, so references to them stay
/// valid.
/// </summary>
public sealed class ConfigCollection
{
    /// <summary>The names of the documents, in the order in which clients request them.</summary>
    public static IReadOnlyList<string> DocumentNames { get; } = ["player", "collection", "reward", "match", "store", "piggy_bank"];

    public PlayerConfig PlayerConfig { get; } = new();

    public CardCollectionConfig CardCollectionConfig { get; } = new();

    public ChestConfig ChestConfig { get; } = new();

    public StoreConfig StoreConfig { get; } = new();

    public PiggyBankConfig PiggyBankConfig { get; } = new();

    /// <summary>Reads all documents except "match", which only servers use.</summary>
    public void Update(Func<string, JObject> document)
    {
        var reward = document("reward");
        PlayerConfig.UpdateConfig(document("player"), reward.Get<JArray>("arenas")!);
        CardCollectionConfig.UpdateConfig(document("collection"));
        ChestConfig.UpdateConfig(reward);
        StoreConfig.UpdateConfig(document("store"));
        PiggyBankConfig.UpdateConfig(document("piggy_bank"));
    }
}
