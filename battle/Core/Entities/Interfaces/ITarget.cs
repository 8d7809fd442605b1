using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>An entity that can be attacked.</summary>
public interface ITarget : IPositionable, IDamageable, IHasTeam
{
    EntityClass EntityClass { get; }

    /// <summary>The entities that are attacking the target.</summary>
    LiveSet<IAttacker> Attackers { get; }

    /// <summary>The node of a building, or the nodes ahead of a troop. Enemies compare them with their path to choose targets.</summary>
    NodeIds AggroNodes { get; }

    /// <summary>Whether troops march past the target, unless it is at the end of their path.</summary>
    bool AllowBypass { get; }

    /// <summary>Returns how strongly an attacker prefers this target over others.</summary>
    float Aggro(IAttacker attacker);
}
