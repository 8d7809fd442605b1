using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

/// <summary>One side of a match.</summary>
/// <param name="Data">The data of the entity that represents the side in the battle.</param>
public sealed record Player(Team Team, PlayerData Data, Profile Profile);
