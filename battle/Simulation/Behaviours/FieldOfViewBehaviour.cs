using Engine.Content;
using Engine.Physics;
using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Fog of war: keeps track of what an entity sees. This determines what its team sees.</summary>
public sealed class FieldOfViewBehaviour : SimulationBehaviour, IVolumeListener
{
    [Authored(Optional = true)]
    private string _obstacleLayer = "Obstacle";

    private readonly List<Entity> _candidates = new(capacity: 16);

    // The candidates whose visibility may change while they are near, in the same order as in the list of all candidates.
    private readonly List<WatchedEntity> _watched = new(capacity: 16);
    private Action<SceneObject> _clearView = null!;
    private IHasFieldOfView _viewer = null!;
    private LiveSet<IEntity> _view = null!;
    private Volume _volume = null!;
    private Team _team;
    private int _knownChanges;

    public void OnEntered(Collider other)
    {
        if (other.Get<Entity>() is not { } entity)
            return;
        _candidates.Add(entity);
        _watched.Add(new WatchedEntity(entity, Seen: false));
    }

    public void OnLeft(Collider other)
    {
        if (other.Get<Entity>() is not { } entity || !_candidates.Remove(entity))
            return;
        SetVisible(entity, visible: false);
        for (var i = 0; i < _watched.Count; i++)
        {
            if (_watched[i].Entity != entity)
                continue;
            _watched.RemoveAt(i);
            return;
        }
    }

    protected override void OnCreated()
    {
        _clearView = _ => Clear(_viewer.Team);
        _viewer = Object.GetAbove<IHasFieldOfView>()
            ?? throw new InvalidOperationException($"'{Object.Name}' needs a parent with a field of view.");
        _view = _viewer.CurrentView;
        _volume = Require<Volume>();
    }

    protected override void OnStarted()
    {
        _viewer.OnRemovedFromState += _clearView;
        _volume.Radius = _viewer.FieldOfView;
        _team = _viewer.Team;
    }

    protected override void OnDestroyed() => _viewer.OnRemovedFromState -= _clearView;

    protected override void Simulate(float step)
    {
        var changedTeam = CheckChangedTeam();
        if (changedTeam || _view.ChangeCount != _knownChanges)
            CheckAll();
        else
            CheckWatched();
    }

    private void CheckWatched()
    {
        for (var i = 0; i < _watched.Count; i++)
        {
            var (entity, seen) = _watched[i];
            if (IsVisible(entity) == seen)
                continue;
            SetVisible(entity, !seen);
            if (MayChange(entity, !seen))
                _watched[i] = new WatchedEntity(entity, !seen);
            else
                _watched.RemoveAt(i--);
        }
    }

    /// <summary>Checks all candidates, and everything that other code has added to the view.</summary>
    private void CheckAll()
    {
        _watched.Clear();
        var seen = 0;
        foreach (var candidate in _candidates)
        {
            var visible = IsVisible(candidate);
            SetVisible(candidate, visible);
            if (visible)
                seen++;
            if (MayChange(candidate, visible))
                _watched.Add(new WatchedEntity(candidate, visible));
        }
        if (seen < _view.Count)
        {
            foreach (Entity entity in _view)
            {
                if (!IsVisible(entity))
                    SetVisible(entity, visible: false);
            }
        }
        // If the view contains entities outside the volume, everything must be checked again in the next tick.
        _knownChanges = seen == _view.Count ? _view.ChangeCount : -1;
    }

    private void SetVisible(Entity entity, bool visible)
    {
        var changes = _view.ChangeCount;
        if (visible)
            _viewer.AddToView(entity);
        else
            _viewer.RemoveFromView(entity);
        _knownChanges += _view.ChangeCount - changes;
    }

    private bool IsVisible(Entity entity) => IsInSight(entity) || IsAlly(entity);

    private bool IsInSight(Entity entity)
    {
        var eye = Object.Position;
        var direction = entity.Object.Position - eye;
        var distance = direction.Length();
        return distance <= _volume.Radius && !Physics.Raycast(eye, direction, distance, _obstacleLayer);
    }

    /// <summary>
    /// Whether the visibility of a candidate may change while it is near. Allies always stay visible, except terrains, which can
    /// change hands.
    /// </summary>
    private bool MayChange(Entity candidate, bool visible) => !visible || candidate is IConquerable || !IsAlly(candidate);

    private bool IsAlly(Entity entity) => entity is IHasTeam { Team: var team } && team == _team;

    /// <summary>If the viewer is a terrain that has changed hands, transfers its view to the new team and returns true.</summary>
    private bool CheckChangedTeam()
    {
        if (_viewer.Team == _team)
            return false;
        Clear(_team);
        _team = _viewer.Team;
        foreach (var entity in _view)
            (entity as IHasVisibility)?.AddViewer(_team);
        return true;
    }

    private void Clear(Team team)
    {
        foreach (var entity in _view)
            (entity as IHasVisibility)?.RemoveViewer(team);
    }

    private readonly record struct WatchedEntity(Entity Entity, bool Seen);
}
