using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>A place that belongs to whoever holds it.</summary>
public interface IConquerable : IPositionable
{
    float ConquestRadius { get; }

    /// <summary>The seconds for which the conquering side has held the place.</summary>
    float ConquestTime { get; set; }

    /// <summary>The seconds after which the place changes hands.</summary>
    float ConquestRequiredTime { get; }

    Team ConquestingTeam { get; set; }

    Team ControllingTeam { get; set; }

    /// <summary>Fires in the tick in which the place changes hands.</summary>
    ITrigger OnConquer { get; }
}

/// <summary>Something that can hold a place against others.</summary>
public interface IConqueror : IHasTeam
{
    /// <summary>Only the heaviest that are present count.</summary>
    int ConquestWeight { get; }
}

/// <summary>Finds the side that has the highest present weight to itself, whatever the numbers.</summary>
public struct ConquestBalance
{
    private int? _highest;

    /// <summary>The side, or none when both sides are equally weighty.</summary>
    public Team Team { get; private set; }

    public void Add(IConqueror conqueror)
    {
        if (_highest == null || conqueror.ConquestWeight > _highest)
            (_highest, Team) = (conqueror.ConquestWeight, conqueror.Team);
        else if (conqueror.ConquestWeight == _highest && conqueror.Team != Team)
            Team = Team.None;
    }
}
