using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

/// <summary>A player in a match and their team.</summary>
/// <param name="Data">The data of the entity that represents the player in the battle.</param>
public sealed record Player(Team Team, PlayerData Data, Profile Profile);
