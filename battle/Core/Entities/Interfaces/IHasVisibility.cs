using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>An entity that the fog of war can hide from a team.</summary>
public interface IHasVisibility : IHasTeam
{
    /// <summary>The teams that see the entity, as a bit mask.</summary>
    byte VisibilityMask { get; set; }

    /// <summary>Whether the entity is currently exempt from the fog of war.</summary>
    bool AlwaysVisible { get; }

    /// <summary>The number of observers in each team that see the entity.</summary>
    PerTeam<int> VisibleCount { get; }
}

public static class VisibilityExtensions
{
    /// <summary>Returns whether a team's bit is set in a visibility mask.</summary>
    public static bool GetMask(this byte mask, Team team) => (mask & team.Mask()) != 0;

    /// <summary>Returns a visibility mask with a team's bit set or cleared.</summary>
    public static byte SetMask(this byte mask, Team team, bool visible) => (byte)(visible ? mask | team.Mask() : mask & ~team.Mask());

    /// <summary>Returns whether a team sees the entity. Its own team always does.</summary>
    public static bool VisibleBy(this IHasVisibility entity, Team team) => entity.Team == team || entity.VisibilityMask.GetMask(team);

    public static bool InvisibleFor(this IHasVisibility entity, Team team) => !entity.VisibleBy(team);

    /// <summary>Counts one more observer in a team.</summary>
    public static void AddViewer(this IHasVisibility entity, Team team) => ChangeViewerCount(entity, team, 1);

    public static void RemoveViewer(this IHasVisibility entity, Team team) => ChangeViewerCount(entity, team, -1);

    private static void ChangeViewerCount(IHasVisibility entity, Team team, int change)
    {
        ref var count = ref entity.VisibleCount[team];
        count = Math.Max(0, count + change);
        entity.VisibilityMask = entity.VisibilityMask.SetMask(team, count > 0);
    }
}
