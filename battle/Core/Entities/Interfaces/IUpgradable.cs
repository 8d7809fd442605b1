using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>A building that can have several levels.</summary>
public interface IUpgradable : IHasTeam
{
    int CurrentLevel { get; }

    int MaxLevel { get; }

    /// <summary>Whether this type of building can be upgraded.</summary>
    bool CanUpgrade { get; }

    /// <summary>The price of an upgrade by one level.</summary>
    Resource UpgradeCost { get; }

    void Upgrade();
}

public static class UpgradableExtensions
{
    public static float LevelRatio(this IUpgradable upgradable) => (float)upgradable.CurrentLevel / upgradable.MaxLevel;

    public static bool MaxedLevel(this IUpgradable upgradable) => upgradable.CurrentLevel >= upgradable.MaxLevel;

    public static bool Upgradable(this IUpgradable upgradable) => upgradable.MaxLevel > 1;
}
