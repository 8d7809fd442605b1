using Engine;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Game.View;

/// <summary>How the two sides are told apart.</summary>
public static class TeamColors
{
    private static readonly Color Home = Engine.Color.Parse("#279FEE");
    private static readonly Color Visitor = Engine.Color.Parse("#EE3E27");

    /// <summary>The colour of a side's bars and signs; none is white.</summary>
    public static Color Color(this Team team) => team switch
    {
        Team.Home => Home,
        Team.Visitor => Visitor,
        _ => Engine.Color.White,
    };

    /// <summary>The side as the names of pictures have it.</summary>
    public static string GetSpriteName(this Team team) => team == Team.Visitor ? "visitor" : "home";

    /// <summary>The direction as the names of pictures have it.</summary>
    public static string GetSpriteName(this BuildingDirection direction) => direction == BuildingDirection.Left ? "left" : "right";
}
