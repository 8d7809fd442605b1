using Engine.Content;
using Engine.Physics;
using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Keeps what an entity sees, and through it what its side sees of the battle.</summary>
public sealed class FieldOfViewBehaviour : SimulationBehaviour, IVolumeListener
{
    [Authored(Optional = true)]
    private string _obstacleLayer = "Obstacle";

    private readonly List<IEntity> _candidates = [];
    private Action<SceneObject> _close = null!;
    private IHasFieldOfView _viewer = null!;
    private Volume _volume = null!;
    private Team _team;

    public void OnEntered(Collider other)
    {
        if (other.Get<IEntity>() is { } entity)
            _candidates.Add(entity);
    }

    public void OnLeft(Collider other)
    {
        if (other.Get<IEntity>() is { } entity && _candidates.Remove(entity))
            _viewer.RemoveFromView(entity);
    }

    protected override void OnCreated()
    {
        _close = _ => Clear(_viewer.Team);
        _viewer = Object.GetAbove<IHasFieldOfView>()
            ?? throw new InvalidOperationException($"'{Object.Name}' belongs to nothing that could see.");
        _volume = Require<Volume>();
    }

    protected override void OnStarted()
    {
        _viewer.OnRemovedFromState += _close;
        _volume.Radius = _viewer.FieldOfView;
        _team = _viewer.Team;
    }

    protected override void OnDestroyed() => _viewer.OnRemovedFromState -= _close;

    protected override void Simulate(float step)
    {
        CheckChangedTeam();
        var seen = 0;
        foreach (var candidate in _candidates)
        {
            if (IsVisible(candidate))
            {
                _viewer.AddToView(candidate);
                seen++;
            }
            else
                _viewer.RemoveFromView(candidate);
        }
        // Others may have put something into the view that the volume does not hold.
        if (seen == _viewer.CurrentView.Count)
            return;
        foreach (var entity in _viewer.CurrentView)
        {
            if (!IsVisible(entity))
                _viewer.RemoveFromView(entity);
        }
    }

    private bool IsVisible(IEntity entity)
    {
        if (entity is IHasTeam { Team: var team } && team == _viewer.Team)
            return true;
        var eye = Object.Position;
        var way = entity.Object.Position - eye;
        var distance = way.Length();
        return distance <= _volume.Radius && !Physics.Raycast(eye, way, distance, _obstacleLayer);
    }

    /// <summary>Hands the view of a terrain that was taken over to its new side.</summary>
    private void CheckChangedTeam()
    {
        if (_viewer.Team == _team)
            return;
        Clear(_team);
        _team = _viewer.Team;
        foreach (var entity in _viewer.CurrentView)
            (entity as IHasVisibility)?.AddViewer(_team);
    }

    private void Clear(Team team)
    {
        foreach (var entity in _viewer.CurrentView)
            (entity as IHasVisibility)?.RemoveViewer(team);
    }
}
