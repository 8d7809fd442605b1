using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Shared.Rules;

/// <summary>How a piggy bank fills, breaks and runs out. Times are seconds since 1970.</summary>
public sealed class PiggyBankRules(ConfigCollection config, PiggyBank bank)
{
    /// <summary>The time at which a piggy bank ends that is not full.</summary>
    private const long NoExpiry = long.MinValue;

    public PiggyConfig Level => config.PiggyBankConfig.PiggyConfigs[bank.Level];

    public bool IsFull => bank.Points == Level.MaxPoints;

    public float Progress => Level.Progress(bank.Points);

    public bool CanBeOpened => config.PiggyBankConfig.MinimumFactorToOpen <= Progress;

    /// <summary>What it would pay now of one reward.</summary>
    public int GetReward(string key) => Level.GetReward(key, bank.Points);

    /// <summary>The cards that it would pay now in an arena: common, rare and epic ones.</summary>
    /// <param name="unsupportedCards">Cards that it cannot pay, as the player's game could not show them.</param>
    public IReadOnlyList<int> GetCards(int arena, IReadOnlySet<string>? unsupportedCards = null)
    {
        int[] counts = [GetReward("common"), GetReward("rare"), GetReward("epic")];
        // No card comes before its arena: a rarity that has none yet is paid in the one below, by their prices.
        for (var rarity = CardRarity.Epic; rarity > CardRarity.Common && !HasCards(arena, unsupportedCards, rarity); rarity--)
        {
            counts[(int)rarity - 1] += counts[(int)rarity] * GetExchangeRate(rarity);
            counts[(int)rarity] = 0;
        }
        return counts;
    }

    public bool HasExpired(long now) => IsFull && bank.ExpiresAt > 0 && bank.ExpiresAt <= now;

    /// <summary>Mends its end if a wrong clock has put it off, or before its beginning.</summary>
    public void LimitWait(long now) =>
        bank.ExpiresAt = Waits.Limit(bank.ExpiresAt > 0 && bank.ExpiresAt < bank.StartedAt ? long.MaxValue : bank.ExpiresAt, now, Level.ExpirationTimeInSeconds);

    /// <summary>Adds what opening a chest of a kind is worth. Once it is full, it does not last for ever.</summary>
    public void AddPoints(string chestType, long now)
    {
        var wasFull = IsFull;
        bank.Points = Math.Min(bank.Points + config.PiggyBankConfig.ChestPoints.GetValueOrDefault(chestType), Level.MaxPoints);
        if (IsFull && !wasFull)
            bank.ExpiresAt = now + Level.ExpirationTimeInSeconds;
    }

    /// <summary>Begins the next level after it was opened; the last one is begun anew.</summary>
    public void LevelUp(long now)
    {
        bank.Level = Math.Min(bank.Level + 1, config.PiggyBankConfig.PiggyConfigs.Count);
        Reset(now);
    }

    public void Reset(long now) => (bank.Points, bank.StartedAt, bank.ExpiresAt) = (0, now, NoExpiry);

    private bool HasCards(int arena, IReadOnlySet<string>? unsupportedCards, CardRarity rarity) =>
        config.PlayerConfig.GetCards(arena).Any(card => unsupportedCards?.Contains(card) != true && config.CardCollectionConfig.GetCardRarityById(card) == rarity);

    // How many cards of the rarity below one costs in the store.
    private int GetExchangeRate(CardRarity rarity) => config.StoreConfig.CardPrices[(int)rarity] / config.StoreConfig.CardPrices[(int)rarity - 1];
}
