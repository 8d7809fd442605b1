using Engine;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Game.View;

/// <summary>The colours of the teams, and the words for teams and directions in sprite names.</summary>
public static class TeamColors
{
    private static readonly Color Home = Engine.Color.Parse("#279FEE");
    private static readonly Color Visitor = Engine.Color.Parse("#EE3E27");

    /// <summary>Returns the team's colour, or white for no team.</summary>
    public static Color Color(this Team team) => team switch
    {
        Team.Home => Home,
        Team.Visitor => Visitor,
        _ => Engine.Color.White,
    };

    /// <summary>Returns the team's name as used in sprite names.</summary>
    public static string GetSpriteName(this Team team) => team == Team.Visitor ? "visitor" : "home";

    /// <summary>Returns the direction's name as used in sprite names.</summary>
    public static string GetSpriteName(this BuildingDirection direction) => direction == BuildingDirection.Left ? "left" : "right";
}
