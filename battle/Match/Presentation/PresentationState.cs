using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Presentation;

/// <summary>The registry of a battle as it is shown to one player, whose side is always Home in it.</summary>
public sealed class PresentationState : State;
