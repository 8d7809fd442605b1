using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>A place that teams can conquer.</summary>
public interface IConquerable : IPositionable
{
    float ConquestRadius { get; }

    /// <summary>How long the conquering team has dominated the place, in seconds.</summary>
    float ConquestTime { get; set; }

    /// <summary>How long a team must dominate the place to conquer it, in seconds.</summary>
    float ConquestRequiredTime { get; }

    Team ConquestingTeam { get; set; }

    Team ControllingTeam { get; set; }

    /// <summary>Fires in the tick in which a team conquers the place.</summary>
    ITrigger OnConquer { get; }
}

/// <summary>An entity that can conquer a place or defend it.</summary>
public interface IConqueror : IHasTeam
{
    /// <summary>Determines which team dominates a place: only the entities there with the highest weight count.</summary>
    int ConquestWeight { get; }
}

/// <summary>
/// Determines which team dominates a place: the team of the conqueror with the highest weight. The number of conquerors does not
/// matter.
/// </summary>
public struct ConquestBalance
{
    private int? _highest;

    /// <summary>The team that dominates the place. <see cref="Team.None"/> if both teams have the same weight or there are no conquerors.</summary>
    public Team Team { get; private set; }

    public void Add(IConqueror conqueror)
    {
        if (_highest == null || conqueror.ConquestWeight > _highest)
            (_highest, Team) = (conqueror.ConquestWeight, conqueror.Team);
        else if (conqueror.ConquestWeight == _highest && conqueror.Team != Team)
            Team = Team.None;
    }
}
