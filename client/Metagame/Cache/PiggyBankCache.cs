using Qel;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The piggy bank, into which every opened chest pays.</summary>
public sealed class PiggyBankCache(PiggyBankConfig piggyConfig) : MetagameCache
{
    private const long Never = long.MinValue;

    /// <summary>Null until the server has told of it.</summary>
    public PiggyBank? PiggyBank { get; private set; }

    // What the latest points added to the cards inside, until a screen has shown it.
    public int CommonCardsDiff { get; private set; }

    public int RareCardsDiff { get; private set; }

    public int EpicCardsDiff { get; private set; }

    public bool HasRewardsDiff => CommonCardsDiff + RareCardsDiff + EpicCardsDiff > 0;

    /// <summary>Whether the latest points found no room.</summary>
    public bool TriedToAddPointsWhileFull { get; private set; }

    /// <summary>For screens to note that they are showing what falls into it.</summary>
    public bool IsAnimating { get; set; }

    public PiggyConfig PiggyLevelConfig => piggyConfig.PiggyConfigs[Bank.Level];

    public int MaxPoints => PiggyLevelConfig.MaxPoints;

    public bool IsFull => Bank.Points == MaxPoints;

    public float PiggyBankProgress => PiggyLevelConfig.Progress(Bank.Points);

    public bool CanBeOpened => piggyConfig.MinimumFactorToOpen <= PiggyBankProgress;

    public bool HasExpired => IsFull && TimeUtils.ConvertLongToDateTime(Bank.ExpiresAt) <= AppDateTime.UtcNow;

    public int CurrentHard => GetReward("hard");

    public int CurrentSoft => GetReward("soft");

    public int CurrentCommonCards => GetReward("common");

    public int CurrentRareCards => GetReward("rare");

    public int CurrentEpicCards => GetReward("epic");

    /// <summary>How much of the gems that it costs to open come back, in percent.</summary>
    public int PercentageHardBack => (int)MathF.Floor(CurrentHard * 100f / PiggyLevelConfig.CostInHard);

    private PiggyBank Bank => PiggyBank ?? throw new InvalidOperationException("The server has not told of the piggy bank yet.");

    public void UpdateCache(PiggyBank piggyBank)
    {
        PiggyBank = piggyBank;
        NotifyObservers();
    }

    /// <summary>Adds what opening a chest of a kind is worth.</summary>
    public void AddPoints(string chestType)
    {
        if (!piggyConfig.ChestPoints.TryGetValue(chestType, out var points))
            return;
        TriedToAddPointsWhileFull = IsFull;
        var (common, rare, epic) = (CurrentCommonCards, CurrentRareCards, CurrentEpicCards);
        Bank.Points = Math.Min(Bank.Points + points, MaxPoints);
        Analytics.FillPiggyBank(Bank.Level, points, Bank.Points, PiggyBankProgress, IsFull, TriedToAddPointsWhileFull);
        (CommonCardsDiff, RareCardsDiff, EpicCardsDiff) = (CurrentCommonCards - common, CurrentRareCards - rare, CurrentEpicCards - epic);
        if (IsFull && !TriedToAddPointsWhileFull)
            Bank.ExpiresAt = AppDateTime.UtcNow.ToEpoch() + PiggyLevelConfig.ExpirationTimeInSeconds;
        NotifyObservers();
    }

    /// <summary>Begins the next level after it was opened; the last one is begun anew.</summary>
    public void LevelUp()
    {
        Bank.Level = Math.Min(Bank.Level + 1, piggyConfig.PiggyConfigs.Count);
        Reset();
    }

    /// <summary>Empties it.</summary>
    public void Reset()
    {
        Bank.Points = 0;
        Bank.StartedAt = AppDateTime.UtcNow.ToEpoch();
        Bank.ExpiresAt = Never;
        NotifyObservers();
    }

    public void ResetRewardsDiff()
    {
        CommonCardsDiff = RareCardsDiff = EpicCardsDiff = 0;
        TriedToAddPointsWhileFull = false;
    }

    private int GetReward(string key) => PiggyLevelConfig.GetReward(key, Bank.Points);
}
