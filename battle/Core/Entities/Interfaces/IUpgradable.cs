using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>A building whose level can be raised.</summary>
public interface IUpgradable : IHasTeam
{
    int CurrentLevel { get; }

    int MaxLevel { get; }

    /// <summary>Whether buildings of this kind can be upgraded at all.</summary>
    bool CanUpgrade { get; }

    /// <summary>The price of one level.</summary>
    Resource UpgradeCost { get; }

    void Upgrade();
}

public static class UpgradableExtensions
{
    public static float LevelRatio(this IUpgradable upgradable) => (float)upgradable.CurrentLevel / upgradable.MaxLevel;

    public static bool MaxedLevel(this IUpgradable upgradable) => upgradable.CurrentLevel >= upgradable.MaxLevel;

    public static bool Upgradable(this IUpgradable upgradable) => upgradable.MaxLevel > 1;
}
