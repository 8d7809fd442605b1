using System.Globalization;
using Newtonsoft.Json.Linq;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Config;

/// <summary>How the piggy bank fills up, and what it contains.</summary>
public sealed class PiggyBankConfig
{
    /// <summary>How full a piggy bank must be before players can open it, from 0 to 1.</summary>
    public float MinimumFactorToOpen { get; private set; }

    /// <summary>The number of points for opening each type of chest.</summary>
    public IReadOnlyDictionary<string, int> ChestPoints { get; private set; } = new Dictionary<string, int>();

    /// <summary>The piggy banks by level, starting from 1.</summary>
    public IReadOnlyDictionary<int, PiggyConfig> PiggyConfigs { get; private set; } = new Dictionary<int, PiggyConfig>();

    public void UpdateConfig(JObject document)
    {
        var minimum = document.Get<float>("minimumToOpenFactor");
        var points = document.Get<Dictionary<string, int>>("chests")!;
        PiggyConfigs = document.Get<JObject>("piggyBanks")!.Properties()
            .Select(static level => ReadLevel(int.Parse(level.Name, CultureInfo.InvariantCulture), (JObject)level.Value))
            .ToDictionary(static level => level.Level);
        (MinimumFactorToOpen, ChestPoints) = (minimum, points);
    }

    private static PiggyConfig ReadLevel(int level, JObject data) => new(
        level, data.Get<int>("costInHard"), data.Get<int>("expirationTime"), data.Get<int>("maxPoints"), data.Get<Dictionary<string, int>>("rewards")!);
}

/// <summary>One level of the piggy bank.</summary>
/// <param name="Rewards">The contents of the full piggy bank: "soft", "hard", "common", "rare" and "epic".</param>
public sealed record PiggyConfig(int Level, int CostInHard, int ExpirationTimeInSeconds, int MaxPoints, IReadOnlyDictionary<string, int> Rewards)
{
    public float Progress(int points) => (float)points / MaxPoints;

    /// <summary>Returns the amount of one reward in a piggy bank with the given number of points.</summary>
    public int GetReward(string key, int points) => (int)MathF.Floor(Rewards.GetValueOrDefault(key) * Progress(points));
}
