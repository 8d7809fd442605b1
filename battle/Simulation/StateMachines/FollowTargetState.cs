using System.Numerics;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Follows a target until it is in range or lost, or until the follower has gone too far.</summary>
public sealed class FollowTargetState(
    INavigable navigable,
    IHasFieldOfView? hasFieldOfView,
    Func<FollowTargetState.Target?>? targetFinder,
    float maxRange) : BaseState
{
    private const float ReachedTargetThreshold = 0.1f;

    private readonly NavigationBehaviour _navigation = navigable.GetComponent<NavigationBehaviour>()!;
    private Vector3 _originalPosition;

    public event Action? OnMaxRange;

    public event Action? OnTargetLost;

    public event Action? OnTargetReached;

    public override void EnterState() => _originalPosition = navigable.Position;

    public override void ExitState() => _navigation.Stop();

    public override void UpdateState(float step)
    {
        base.UpdateState(step);
        var found = targetFinder?.Invoke();
        if (Vector3.Distance(navigable.Position, _originalPosition) > maxRange)
            OnMaxRange?.Invoke();
        else if (found is not { } target)
            OnTargetLost?.Invoke();
        else if (HasReached(target))
            OnTargetReached?.Invoke();
        else
            _navigation.Move(target.Position);
    }

    private bool HasReached(Target target) =>
        (hasFieldOfView == null || target.Entity == null || hasFieldOfView.CurrentView.Contains(target.Entity))
        && Vector3.Distance(target.Position, navigable.Position) <= target.Range + ReachedTargetThreshold;

    /// <summary>The entity to follow, and how near to get to it.</summary>
    public readonly record struct Target(IPositionable? Entity, float Range)
    {
        public Vector3 Position => Entity?.Position ?? Vector3.Zero;
    }
}
