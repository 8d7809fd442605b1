using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>Something that the fog of war can hide from a side.</summary>
public interface IHasVisibility : IHasTeam
{
    /// <summary>Bit mask of the sides that see it.</summary>
    byte VisibilityMask { get; set; }

    /// <summary>Whether it shows through the fog for now.</summary>
    bool AlwaysVisible { get; }

    /// <summary>Reference count for each side: how many of its observers see it; its own too, as a terrain may change sides.</summary>
    PerTeam<int> VisibleCount { get; }
}

public static class VisibilityExtensions
{
    /// <summary>Whether a side is marked in a visibility mask.</summary>
    public static bool GetMask(this byte mask, Team team) => (mask & team.Mask()) != 0;

    /// <summary>A visibility mask in which a side is marked or not.</summary>
    public static byte SetMask(this byte mask, Team team, bool visible) => (byte)(visible ? mask | team.Mask() : mask & ~team.Mask());

    /// <summary>Whether a side sees it; its own side always does.</summary>
    public static bool VisibleBy(this IHasVisibility entity, Team team) => entity.Team == team || entity.VisibilityMask.GetMask(team);

    public static bool InvisibleFor(this IHasVisibility entity, Team team) => !entity.VisibleBy(team);

    /// <summary>Counts one more observer of a side.</summary>
    public static void AddViewer(this IHasVisibility entity, Team team) => ChangeViewerCount(entity, team, 1);

    public static void RemoveViewer(this IHasVisibility entity, Team team) => ChangeViewerCount(entity, team, -1);

    private static void ChangeViewerCount(IHasVisibility entity, Team team, int change)
    {
        ref var count = ref entity.VisibleCount[team];
        count = Math.Max(0, count + change);
        entity.VisibilityMask = entity.VisibilityMask.SetMask(team, count > 0);
    }
}
