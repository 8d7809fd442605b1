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
