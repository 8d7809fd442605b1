using System.Numerics;

namespace Taloran.Shared.Game.Core;

/// <summary>A team in a battle. Home starts at the low end of the z axis and faces the high end, Visitor the other way round.</summary>
public enum Team
{
    None,
    Home,
    Visitor,
}

public static class Teams
{
    /// <summary>All values of <see cref="Team"/>, including <see cref="Team.None"/>.</summary>
    public static readonly Team[] All = Enum.GetValues<Team>();

    /// <summary>The highest value of <see cref="Team"/>, which is also the number of players in a battle.</summary>
    public static readonly int Max = (int)All.Max();

    /// <summary>Returns the team's bit in visibility masks.</summary>
    public static int Mask(this Team team) => 1 << (int)team;

    public static Team Opposite(this Team team) => team switch
    {
        Team.Home => Team.Visitor,
        Team.Visitor => Team.Home,
        _ => Team.None,
    };

    /// <summary>
    /// Returns the middle of the team's end of the map. The centre of the map is (0, 0), and each end is 0.5 away from it.
    /// </summary>
    public static Vector2 NormalizedOrientation(this Team team) => team switch
    {
        Team.Home => new Vector2(0, -0.5f),
        Team.Visitor => new Vector2(0, 0.5f),
        _ => Vector2.Zero,
    };

    /// <summary>Returns the direction from a team towards its enemy.</summary>
    public static Vector3 Orientation(this Team team) => team switch
    {
        Team.Home => Vector3.UnitZ,
        Team.Visitor => -Vector3.UnitZ,
        _ => Vector3.Zero,
    };
}

/// <summary>One value for each team, including <see cref="Team.None"/>.</summary>
public sealed class PerTeam<T>
{
    private readonly T[] _values = new T[Teams.Max + 1];

    public ref T this[Team team] => ref _values[(int)team];
}
