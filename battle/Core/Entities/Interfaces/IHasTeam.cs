/*
 * Ties an entity to a team that this interface only lets callers read.
 */
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

public interface IHasTeam : IEntity
{
    Team Team { get; }
}
