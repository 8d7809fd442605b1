namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>The castle leaves its defence to its walls and has nothing to do itself.</summary>
public sealed class CastleStateMachineBehaviour : StateMachineBehaviour<CastleStateMachineBehaviour.States>
{
    public enum States
    {
    }
}
