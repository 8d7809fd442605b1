using Engine.Content;
using Newtonsoft.Json.Linq;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Config;

/// <summary>Creates the economy documents that clients read, from the authored files and other content.</summary>
public static class EconomyDocuments
{
    private static readonly string[] Selectors = ["chest", "currency", "direct", "iap"];

    /// <summary>Reads one of <see cref="ConfigCollection.DocumentNames"/>.</summary>
    public static JObject Read(string name, GameData game)
    {
        var document = File.ReadAllText(Path.Combine(game.Folder, "metagame", name + ".json")).ToJson()
            ?? throw new ContentException($"metagame/{name}.json: is not a JSON object.");
        if (name == "collection")
            document["cards"] = DescribeCards(game);
        if (name == "reward")
            CopyDelays((JArray)document["arenas"]!);
        if (name == "store")
            AddSelectors((JObject)document["offers"]!);
        return document;
    }

    /// <summary>Whether players can own a card.</summary>
    internal static bool CanBeOwned(CardData card) => card is BuildingCardData { Exclude: false };

    private static JObject DescribeCards(GameData game) =>
        new(game.CardDataset.Where(CanBeOwned).Select(static card => new JProperty(card.Key, new JObject { ["rarity"] = (int)card.CardRarity })));

    /// <summary>Adds a "selector" to each item and payment of the offers: the name of the key that contains the details.</summary>
    private static void AddSelectors(JObject offers)
    {
        foreach (var offer in ((JArray)offers["deals"]!).Append(offers["arena"]!))
        {
            foreach (var kind in offer["items"]!.Append(offer["payment"]!).Cast<JObject>())
                kind["selector"] = Selectors.First(kind.ContainsKey);
        }
    }

    /// <summary>Fills in missing delays of chests with those of the first arena.</summary>
    private static void CopyDelays(JArray arenas)
    {
        foreach (var chest in arenas.Skip(1).SelectMany(static arena => ((JObject)arena["chests"]!).Properties()))
            chest.Value["delay"] ??= arenas[0]["chests"]![chest.Name]!["delay"];
    }
}
