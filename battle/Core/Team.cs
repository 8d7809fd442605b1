using System.Numerics;

namespace Taloran.Shared.Game.Core;

/// <summary>A side of the battle: Home starts at the low end of the map's depth and faces up it, Visitor the other way.</summary>
public enum Team
{
    None,
    Home,
    Visitor,
}

public static class Teams
{
    /// <summary>Every side, no side included.</summary>
    public static readonly Team[] All = Enum.GetValues<Team>();

    /// <summary>The largest number of a side, which is also how many players a battle has.</summary>
    public static readonly int Max = (int)All.Max();

    /// <summary>The bit that stands for a side in visibility masks.</summary>
    public static int Mask(this Team team) => 1 << (int)team;

    public static Team Opposite(this Team team) => team switch
    {
        Team.Home => Team.Visitor,
        Team.Visitor => Team.Home,
        _ => Team.None,
    };

    /// <summary>The middle of a side's own end of the map, in normalised coordinates measured from the map's centre.</summary>
    public static Vector2 NormalizedOrientation(this Team team) => team switch
    {
        Team.Home => new Vector2(0, -0.5f),
        Team.Visitor => new Vector2(0, 0.5f),
        _ => Vector2.Zero,
    };

    /// <summary>The direction in which a side looks towards its enemy.</summary>
    public static Vector3 Orientation(this Team team) => team switch
    {
        Team.Home => Vector3.UnitZ,
        Team.Visitor => -Vector3.UnitZ,
        _ => Vector3.Zero,
    };
}

/// <summary>One value for each side.</summary>
public sealed class PerTeam<T>
{
    private readonly T[] _values = new T[Teams.Max + 1];

    public ref T this[Team team] => ref _values[(int)team];
}
