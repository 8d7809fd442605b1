using System.Diagnostics.CodeAnalysis;
using Engine;
using Newtonsoft.Json;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Sample.Utils;

/// <summary>The settings of the sandbox. Changes are saved immediately.</summary>
public static class Preferences
{
    private const string HostKey = "sampleDefaultHost";
    private const string ModeKey = "sampleDefaultMode";
    private const string TeamKey = "sampleDefaultTeam";
    private const string HomeDeckKey = "sampleHomeDeck";
    private const string VisitorDeckKey = "sampleVisitorDeck";
    private const string FlipModeEnabledKey = "sampleFlipModeEnabled";
    private const string FogOfWarKey = "sampleFogOfWar";
    private const string TimeoutKey = "sampleTimeout";
    private const string MapKey = "sampleMap";
    private const string UpgradeRatioKey = "sampleUpgradeRatio";
    private const string CapLevelsKey = "sampleCapLevels";
    private const string AutoPlayKey = "sampleAutoPlay";

    /// <summary>Who plays a battle, and where it runs.</summary>
    public enum PlayMode
    {
        None,
        Alone,
        Practice,
        Host,
        Client,
        Server,
    }

    /// <summary>The address of the computer to join as a client.</summary>
    public static string Host
    {
        get => Store.Get(HostKey, "localhost");
        set => Set(HostKey, value);
    }

    public static PlayMode Mode
    {
        get => (PlayMode)Store.Get(ModeKey, 0);
        set => Set(ModeKey, (int)value);
    }

    public static Team Team
    {
        get => (Team)Store.Get(TeamKey, (int)Team.Home);
        set => Set(TeamKey, (int)value);
    }

    [AllowNull]
    public static Deck HomeDeck
    {
        get => Deck.Parse(Store.Get(HomeDeckKey, "{}"));
        set => Set(HomeDeckKey, value);
    }

    [AllowNull]
    public static Deck VisitorDeck
    {
        get => Deck.Parse(Store.Get(VisitorDeckKey, "{}"));
        set => Set(VisitorDeckKey, value);
    }

    public static bool FlipModeEnabled
    {
        get => Get(FlipModeEnabledKey, false);
        set => Set(FlipModeEnabledKey, value ? 1 : 0);
    }

    public static bool FogOfWar
    {
        get => Get(FogOfWarKey, true);
        set => Set(FogOfWarKey, value ? 1 : 0);
    }

    public static bool Timeout
    {
        get => Get(TimeoutKey, true);
        set => Set(TimeoutKey, value ? 1 : 0);
    }

    public static string Map
    {
        get => Store.Get(MapKey);
        set => Set(MapKey, value);
    }

    /// <summary>The factor by which each level multiplies a card's strength. 0 stands for the game's own factor.</summary>
    public static float UpgradeRatio
    {
        get => Store.Get(UpgradeRatioKey, 0f);
        set => Set(UpgradeRatioKey, value);
    }

    public static bool CapLevels
    {
        get => Get(CapLevelsKey, false);
        set => Set(CapLevelsKey, value ? 1 : 0);
    }

    /// <summary>Whether a battle starts as soon as the sandbox is opened.</summary>
    public static bool AutoPlay
    {
        get => Get(AutoPlayKey, false);
        set => Set(AutoPlayKey, value ? 1 : 0);
    }

    /// <summary>If there are no settings yet, sets up a battle that can be played immediately.</summary>
    public static void SetUpFirstBattle()
    {
        if (Store.Has(ModeKey))
            return;
        Mode = PlayMode.Practice;
        HomeDeck = CreateDeck("swordsman", "archer", "spearman", "shieldbearer", "catapult", "watchtower");
        VisitorDeck = CreateDeck("swordsman", "archer", "outrider", "trebuchet", "sapper", "ballista");
        Map = "twin_fords";
    }

    private static Engine.Services.Preferences Store => EngineHost.Current!.Preferences;

    private static Deck CreateDeck(params string[] cards) => new() { Cards = [.. cards.Select(static card => new Card(card, 1, 0))] };

    private static bool Get(string key, bool defaultValue) => Store.Get(key, defaultValue ? 1 : 0) == 1;

    private static void Set(string key, string value)
    {
        Store.Set(key, value);
        Store.Save();
    }

    private static void Set<T>(string key, T value) where T : struct, IFormattable
    {
        Store.Set(key, value);
        Store.Save();
    }

    private static void Set(string key, Deck? deck)
    {
        if (deck != null)
            Store.Set(key, deck.ToString());
        else
            Store.Delete(key);
        Store.Save();
    }

    /// <summary>A card in a deck of the sandbox.</summary>
    /// <param name="Level">The card's level in a player's collection, where new cards of every rarity start at 1.</param>
    /// <param name="Amount">How many of the card's troops are on the field at the start.</param>
    public readonly record struct Card(string Key, int Level, int Amount);

    /// <summary>A deck of the sandbox. It is stored as JSON, and also sent to other computers in this form.</summary>
    public sealed record Deck
    {
        // The deck editor only has room for two digits.
        private const int MaxCount = 99;

        private static readonly JsonSerializerSettings WithoutNulls = new() { NullValueHandling = NullValueHandling.Ignore };

        /// <summary>The level of the castle.</summary>
        public int Level { get; init; } = 1;

        public IReadOnlyList<Card> Cards { get; init; } = [];

        [JsonIgnore]
        public IEnumerable<CardKey> Keys => Cards.Select(static card => new CardKey(card.Key, card.Level));

        /// <summary>
        /// Parses a deck and keeps each card only once. Missing values have their defaults, and invalid text results in an
        /// empty deck.
        /// </summary>
        public static Deck Parse(string text)
        {
            try
            {
                var deck = JsonConvert.DeserializeObject<Deck>(text, WithoutNulls) ?? new Deck();
                return deck with { Cards = [.. deck.Cards.Where(static card => card.Key != null).DistinctBy(static card => card.Key)] };
            }
            catch (JsonException)
            {
                return new Deck();
            }
        }

        /// <summary>Parses a deck from another computer. Returns null if the deck editor there could not have created it.</summary>
        /// <param name="cards">The cards that exist.</param>
        public static Deck? ParseUntrusted(string? text, CardDataset cards)
        {
            try
            {
                return JsonConvert.DeserializeObject<Deck>(text ?? "", WithoutNulls) is { } deck && deck.ToString() == deck.Sanitise(cards).ToString()
                    ? deck
                    : null;
            }
            catch (JsonException)
            {
                return null;
            }
        }

        /// <summary>Returns the deck without anything that the deck editor would not allow.</summary>
        /// <param name="cards">The cards that exist.</param>
        public Deck Sanitise(CardDataset cards) => new()
        {
            Level = Math.Clamp(Level, 0, MaxCount),
            Cards =
            [
                .. Cards.Where(card => card.Key != null && cards.Map.GetValueOrDefault(card.Key) is { Selectable: true, Exclude: false })
                    .DistinctBy(static card => card.Key)
                    .Select(static card => card with { Level = Math.Clamp(card.Level, 0, MaxCount), Amount = Math.Clamp(card.Amount, 0, MaxCount) }),
            ],
        };

        public override string ToString() => JsonConvert.SerializeObject(this);
    }
}
