using Qel;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The piggy bank, into which every opened chest pays.</summary>
public sealed class PiggyBankCache(ConfigCollection configs, PlayerCache player) : MetagameCache
{
    private PiggyBankRules? _rules;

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

    public PiggyConfig PiggyLevelConfig => Rules.Level;

    public int MaxPoints => PiggyLevelConfig.MaxPoints;

    public bool IsFull => Rules.IsFull;

    public float PiggyBankProgress => Rules.Progress;

    public bool CanBeOpened => Rules.CanBeOpened;

    public bool HasExpired => Rules.HasExpired(Now);

    public int CurrentHard => Rules.GetReward(Currencies.Hard);

    public int CurrentSoft => Rules.GetReward(Currencies.Soft);

    public int CurrentCommonCards => Cards[0];

    public int CurrentRareCards => Cards[1];

    public int CurrentEpicCards => Cards[2];

    /// <summary>How much of the gems that it costs to open come back, in percent.</summary>
    public int PercentageHardBack => (int)MathF.Floor(CurrentHard * 100f / PiggyLevelConfig.CostInHard);

    private IReadOnlyList<int> Cards => Rules.GetCards(player.Arena);

    private static long Now => AppDateTime.UtcNow.ToEpoch();

    private PiggyBankRules Rules => _rules ?? throw new InvalidOperationException("The server has not told of the piggy bank yet.");

    public void UpdateCache(PiggyBank piggyBank)
    {
        (PiggyBank, _rules) = (piggyBank, new PiggyBankRules(configs, piggyBank));
        NotifyObservers();
    }

    /// <summary>Adds what opening a chest of a kind is worth.</summary>
    public void AddPoints(string chestType)
    {
        if (!configs.PiggyBankConfig.ChestPoints.TryGetValue(chestType, out var points))
            return;
        TriedToAddPointsWhileFull = IsFull;
        var (common, rare, epic) = (CurrentCommonCards, CurrentRareCards, CurrentEpicCards);
        Rules.AddPoints(chestType, Now);
        Analytics.FillPiggyBank(PiggyBank!.Level, points, PiggyBank.Points, PiggyBankProgress, IsFull, TriedToAddPointsWhileFull);
        (CommonCardsDiff, RareCardsDiff, EpicCardsDiff) = (CurrentCommonCards - common, CurrentRareCards - rare, CurrentEpicCards - epic);
        NotifyObservers();
    }

    /// <summary>Begins the next level after it was opened; the last one is begun anew.</summary>
    public void LevelUp()
    {
        Rules.LevelUp(Now);
        NotifyObservers();
    }

    /// <summary>Empties it.</summary>
    public void Reset()
    {
        Rules.Reset(Now);
        NotifyObservers();
    }

    public void ResetRewardsDiff()
    {
        CommonCardsDiff = RareCardsDiff = EpicCardsDiff = 0;
        TriedToAddPointsWhileFull = false;
    }
}
