using System.Globalization;
using Newtonsoft.Json.Linq;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Config;

/// <summary>How the piggy bank fills and what it pays.</summary>
public sealed class PiggyBankConfig
{
    /// <summary>The part of its points from which on a piggy bank can be opened.</summary>
    public float MinimumFactorToOpen { get; private set; }

    /// <summary>The points that opening a chest of each kind brings.</summary>
    public IReadOnlyDictionary<string, int> ChestPoints { get; private set; } = new Dictionary<string, int>();

    /// <summary>The piggy banks by their levels, from 1 on.</summary>
    public IReadOnlyDictionary<int, PiggyConfig> PiggyConfigs { get; private set; } = new Dictionary<int, PiggyConfig>();

    public void UpdateConfig(JObject document)
    {
        var minimum = document.Get<float>("minimumToOpenFactor");
        var points = document.Get<Dictionary<string, int>>("chests")!;
        PiggyConfigs = document.Get<JObject>("piggyBanks")!.Properties()
            .Select(static level => ReadLevel(int.Parse(level.Name, CultureInfo.InvariantCulture), (JObject)level.Value)).ToDictionary(static level => level.Level);
        (MinimumFactorToOpen, ChestPoints) = (minimum, points);
    }

    private static PiggyConfig ReadLevel(int level, JObject data) => new(
        level, data.Get<int>("costInHard"), data.Get<int>("expirationTime"), data.Get<int>("maxPoints"), data.Get<Dictionary<string, int>>("rewards")!);
}

/// <summary>One level of the piggy bank.</summary>
/// <param name="Rewards">What it pays when it is full: "soft", "hard", "common", "rare" and "epic".</param>
public sealed record PiggyConfig(int Level, int CostInHard, int ExpirationTimeInSeconds, int MaxPoints, IReadOnlyDictionary<string, int> Rewards)
{
    public float Progress(int points) => (float)points / MaxPoints;

    /// <summary>What it pays of one reward with so many points in it.</summary>
    public int GetReward(string key, int points) => (int)MathF.Floor(Rewards.GetValueOrDefault(key) * Progress(points));
}
