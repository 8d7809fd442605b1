using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Presentation;

/// <summary>The entities of a battle as it is shown to one player, whose own team is always Home.</summary>
public sealed class PresentationState : State;
