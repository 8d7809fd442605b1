using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Shared.Rules;

/// <summary>How a piggy bank fills up, is opened and expires. All times are Unix time.</summary>
public sealed class PiggyBankRules(ConfigCollection config, PiggyBank bank)
{
    /// <summary>The expiry time of a piggy bank that is not full.</summary>
    private const long NoExpiry = long.MinValue;

    public PiggyConfig Level => config.PiggyBankConfig.PiggyConfigs[bank.Level];

    public bool IsFull => bank.Points == Level.MaxPoints;

    public float Progress => Level.Progress(bank.Points);

    public bool CanBeOpened => config.PiggyBankConfig.MinimumFactorToOpen <= Progress;

    /// <summary>Returns the current amount of one reward.</summary>
    public int GetReward(string key) => Level.GetReward(key, bank.Points);

    /// <summary>Returns the current number of common, rare and epic cards for a player in an arena.</summary>
    /// <param name="unsupportedCards">Cards that the player's client cannot show.</param>
    public IReadOnlyList<int> GetCards(int arena, IReadOnlySet<string>? unsupportedCards = null)
    {
        int[] counts = [GetReward("common"), GetReward("rare"), GetReward("epic")];
        // If an arena has no cards of a rarity yet, players get cards of the next lower rarity with the same total price.
        for (var rarity = CardRarity.Epic; rarity > CardRarity.Common && !HasCards(arena, unsupportedCards, rarity); rarity--)
        {
            counts[(int)rarity - 1] += counts[(int)rarity] * GetExchangeRate(rarity);
            counts[(int)rarity] = 0;
        }
        return counts;
    }

    public bool HasExpired(long now) => IsFull && bank.ExpiresAt > 0 && bank.ExpiresAt <= now;

    /// <summary>Corrects the expiry time if a wrong clock has set it too far in the future, or to a time before the piggy bank was started.</summary>
    public void LimitWait(long now) =>
        bank.ExpiresAt = Waits.Limit(
            bank.ExpiresAt > 0 && bank.ExpiresAt < bank.StartedAt ? long.MaxValue : bank.ExpiresAt, now, Level.ExpirationTimeInSeconds);

    /// <summary>Adds the points for opening a chest of the given type. Once the piggy bank is full, it expires after a while.</summary>
    public void AddPoints(string chestType, long now)
    {
        var wasFull = IsFull;
        bank.Points = Math.Min(bank.Points + config.PiggyBankConfig.ChestPoints.GetValueOrDefault(chestType), Level.MaxPoints);
        if (IsFull && !wasFull)
            bank.ExpiresAt = now + Level.ExpirationTimeInSeconds;
    }

    /// <summary>Starts the next level after the piggy bank is opened. The last level is repeated.</summary>
    public void LevelUp(long now)
    {
        bank.Level = Math.Min(bank.Level + 1, config.PiggyBankConfig.PiggyConfigs.Count);
        Reset(now);
    }

    public void Reset(long now) => (bank.Points, bank.StartedAt, bank.ExpiresAt) = (0, now, NoExpiry);

    private bool HasCards(int arena, IReadOnlySet<string>? unsupportedCards, CardRarity rarity) =>
        config.PlayerConfig.GetCards(arena).Any(card =>
            unsupportedCards?.Contains(card) != true && config.CardCollectionConfig.GetCardRarityById(card) == rarity);

    // Returns how many cards of the next lower rarity cost as much as one of this rarity.
    private int GetExchangeRate(CardRarity rarity) => config.StoreConfig.CardPrices[(int)rarity] / config.StoreConfig.CardPrices[(int)rarity - 1];
}
