using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Keeps a troop at its slot in the formation until there is something to fight.</summary>
public sealed class MoveState(TroopEntity troop, Func<bool> targetFinder) : BaseState
{
    private readonly NavigationBehaviour _navigation = troop.GetComponent<NavigationBehaviour>()!;

    public event Action? OnTargetFound;

    public override void ExitState() => _navigation.Stop();

    public override void UpdateState(float step)
    {
        base.UpdateState(step);
        if (targetFinder())
            OnTargetFound?.Invoke();
        else if (troop.Group != null && troop.Group.Formation.TryGetValue(troop, out var slot))
            _navigation.Move(slot);
    }
}
