using Newtonsoft.Json.Linq;
using Taloran.Shared.Protos;

namespace Taloran.Client.Data;

/// <summary>
/// Adapts the configuration of newer servers to this version of the game. Removes cards and store items that the game cannot show.
/// </summary>
public static class UnknownContentFilter
{
    /// <summary>Tells the servers which cards and battle data this game has so that players get no cards that it cannot show.</summary>
    public static KnownContent KnownContent => new() { Battles = Datasets.Game.Checksum, Cards = { Datasets.Game.CardDataset.Map.Keys } };

    private static ClientDatasets Datasets => ClientDatasets.Instance;

    /// <summary>Filters the servers' documents and adds fallbacks for unknown chests and arenas.</summary>
    public static void Apply(IReadOnlyDictionary<string, JObject> documents)
    {
        var (arenas, store) = ((JArray)documents["reward"]["arenas"]!, documents["store"]);
        RemoveUnknown(documents["collection"]["cards"]!, Datasets.Game.CardDataset.Map.ContainsKey);
        foreach (var arena in arenas)
            RemoveUnknown(arena["unlocks"]!, Datasets.Game.CardDataset.Map.ContainsKey);
        // Chests in the store use the images of their type, so they need no order data.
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
