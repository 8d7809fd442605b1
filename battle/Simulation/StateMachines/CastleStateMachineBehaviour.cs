namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>The castle itself does nothing, because its walls defend it.</summary>
public sealed class CastleStateMachineBehaviour : StateMachineBehaviour<CastleStateMachineBehaviour.States>
{
    public enum States
    {
    }
}
