using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

/// <summary>One side of a match.</summary>
/// <param name="Data">What the side's entity in the battle is made from.</param>
public sealed record Player(Team Team, PlayerData Data, Profile Profile);
