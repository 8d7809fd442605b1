using System.Numerics;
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

    private readonly List<Candidate> _candidates = [];
    private readonly List<IEntity> _lostVisibility = [];
    private Action<SceneObject> _forget = null!;
    private Action<SceneObject> _close = null!;
    private IHasFieldOfView _viewer = null!;
    private Volume _volume = null!;
    private Team _team;

    public void OnEntered(Collider other)
    {
        if (other.Get<IEntity>() is not { } entity || IndexOf(other.Object) >= 0)
            return;
        entity.OnRemovedFromState += _forget;
        _candidates.Add(new Candidate(other.Object, entity));
    }

    public void OnLeft(Collider other) => RemoveCandidate(other.Object);

    protected override void OnCreated()
    {
        _forget = RemoveCandidate;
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

    protected override void OnDestroyed()
    {
        _viewer.OnRemovedFromState -= _close;
        foreach (var candidate in _candidates)
            candidate.Entity.OnRemovedFromState -= _forget;
    }

    protected override void Simulate(float step)
    {
        CheckChangedTeam();
        var seen = 0;
        foreach (var candidate in _candidates)
        {
            if (IsVisible(candidate.Object, candidate.Entity))
            {
                _viewer.AddToView(candidate.Entity);
                seen++;
            }
            else
                _viewer.RemoveFromView(candidate.Entity);
        }
        // Others may have put something into the view that the volume does not hold.
        if (seen < _viewer.CurrentView.Count)
            RemoveUnseen();
    }

    private void RemoveUnseen()
    {
        _lostVisibility.Clear();
        foreach (var entity in _viewer.CurrentView)
        {
            if (!IsVisible(entity.Object, entity))
                _lostVisibility.Add(entity);
        }
        foreach (var entity in _lostVisibility)
            _viewer.RemoveFromView(entity);
    }

    private bool IsVisible(SceneObject target, IEntity entity)
    {
        if (entity is IHasTeam { Team: var team } && team == _viewer.Team)
            return true;
        var eye = Object.Position;
        var distance = Vector3.Distance(eye, target.Position);
        return distance <= _volume.Radius && !Physics.Raycast(eye, target.Position - eye, distance, _obstacleLayer);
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

    private void RemoveCandidate(SceneObject target)
    {
        var index = IndexOf(target);
        if (index < 0)
            return;
        var entity = _candidates[index].Entity;
        _candidates.RemoveAt(index);
        entity.OnRemovedFromState -= _forget;
        _viewer.RemoveFromView(entity);
    }

    private int IndexOf(SceneObject target)
    {
        for (var i = 0; i < _candidates.Count; i++)
        {
            if (_candidates[i].Object == target)
                return i;
        }
        return -1;
    }

    private readonly record struct Candidate(SceneObject Object, IEntity Entity);
}
