using Engine;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Game.View;

/// <summary>The colours of the teams, and the words for teams and directions in the names of sprites.</summary>
public static class TeamColors
{
    private static readonly Color Home = Engine.Color.Parse("#279FEE");
    private static readonly Color Visitor = Engine.Color.Parse("#EE3E27");

    /// <summary>Returns the colour of a team's bars and signs, or white for no team.</summary>
    public static Color Color(this Team team) => team switch
    {
        Team.Home => Home,
        Team.Visitor => Visitor,
        _ => Engine.Color.White,
    };

    /// <summary>Returns the team as it is written in the names of sprites.</summary>
    public static string GetSpriteName(this Team team) => team == Team.Visitor ? "visitor" : "home";

    /// <summary>Returns the direction as it is written in the names of sprites.</summary>
    public static string GetSpriteName(this BuildingDirection direction) => direction == BuildingDirection.Left ? "left" : "right";
}
