using Qel;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The piggy bank, which fills up when the player opens chests.</summary>
public sealed class PiggyBankCache(ConfigCollection configs, PlayerCache player) : MetagameCache
{
    private PiggyBankRules? _rules;

    /// <summary>Null until it has been loaded.</summary>
    public PiggyBank? PiggyBank { get; private set; }

    // How many cards the latest points have added to the piggy bank. Reset to 0 once a screen has shown them.
    public int CommonCardsDiff { get; private set; }

    public int RareCardsDiff { get; private set; }

    public int EpicCardsDiff { get; private set; }

    public bool HasRewardsDiff => CommonCardsDiff + RareCardsDiff + EpicCardsDiff > 0;

    /// <summary>Whether the piggy bank was already full when points were last added. False again once a screen has shown this.</summary>
    public bool TriedToAddPointsWhileFull { get; private set; }

    /// <summary>Set by screens while they show what falls into the piggy bank.</summary>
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

    /// <summary>The gems in the piggy bank, as a percentage of the price for opening it.</summary>
    public int PercentageHardBack => (int)MathF.Floor(CurrentHard * 100f / PiggyLevelConfig.CostInHard);

    private IReadOnlyList<int> Cards => Rules.GetCards(player.Arena);

    private static long Now => AppDateTime.UtcNow.ToEpoch();

    private PiggyBankRules Rules => _rules ?? throw new InvalidOperationException("The piggy bank has not been loaded yet.");

    public void UpdateCache(PiggyBank piggyBank)
    {
        (PiggyBank, _rules) = (piggyBank, new PiggyBankRules(configs, piggyBank));
        NotifyObservers();
    }

    /// <summary>Adds the points for opening a chest of the given type.</summary>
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

    /// <summary>Starts the next level after the piggy bank was opened. The last level repeats.</summary>
    public void LevelUp()
    {
        Rules.LevelUp(Now);
        NotifyObservers();
    }

    /// <summary>Empties the piggy bank.</summary>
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
