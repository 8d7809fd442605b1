using Newtonsoft.Json.Linq;
using Taloran.Shared.Protos;

namespace Taloran.Client.Data;

/// <summary>
/// The border to servers whose content is newer than this game. Cards and packs that it cannot show stay out, and so off
/// all screens; the player's account keeps them for a newer game. Chests and arenas come in, as players must be able to
/// open and reach them: the looks of others stand in for theirs.
/// </summary>
public static class UnknownContentFilter
{
    /// <summary>What servers have to know of this game, so that they bring nothing else.</summary>
    public static KnownContent KnownContent => new() { Battles = Datasets.Game.Checksum, Cards = { Datasets.Game.CardDataset.Map.Keys } };

    private static ClientDatasets Datasets => ClientDatasets.Instance;

    /// <summary>Lets the servers' documents in.</summary>
    public static void Apply(IReadOnlyDictionary<string, JObject> documents)
    {
        var (arenas, store) = ((JArray)documents["reward"]["arenas"]!, documents["store"]);
        RemoveUnknown(documents["collection"]["cards"]!, Datasets.Game.CardDataset.Map.ContainsKey);
        foreach (var arena in arenas)
            RemoveUnknown(arena["unlocks"]!, Datasets.Game.CardDataset.Map.ContainsKey);
        // Chests need no look of their own in the store.
        RemoveUnknown(store["direct"]!, id => Datasets.Orders.Map.ContainsKey(id) || store["direct"]![id]!["items"]!.Any(static item => item["chest"] != null));
        RemoveUnknown(store["iap"]!, Datasets.Orders.Map.ContainsKey);
        Datasets.AddFallbacks(arenas.SelectMany(static arena => ((JObject)arena["chests"]!).Properties()).Select(static chest => chest.Name), arenas.Count);
    }

    private static void RemoveUnknown(IEnumerable<JToken> entries, Func<string, bool> isKnown)
    {
        foreach (var entry in entries.Where(entry => !isKnown(entry is JProperty property ? property.Name : (string)entry!)).ToList())
            entry.Remove();
    }
}
