using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>Something that can be attacked.</summary>
public interface ITarget : IPositionable, IDamageable, IHasTeam
{
    EntityClass EntityClass { get; }

    /// <summary>Who is attacking it now.</summary>
    LiveSet<IAttacker> Attackers { get; }

    /// <summary>The map nodes at which it is in the way of enemies.</summary>
    NodeIds AggroNodes { get; }

    /// <summary>Whether troops march on past it as long as it is not what they came for.</summary>
    bool AllowBypass { get; }

    /// <summary>Aggro: how much an attacker wants this target, compared with others.</summary>
    float Aggro(IAttacker attacker);
}
