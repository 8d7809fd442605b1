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

    private const int Unknown = -1;

    private readonly List<IEntity> _candidates = [];
    private readonly List<Sight> _watched = [];
    private Action<SceneObject> _close = null!;
    private IHasFieldOfView _viewer = null!;
    private Volume _volume = null!;
    private Team _team;

    // The state of the view as this behaviour has left it.
    private int _knownChanges = Unknown;

    public void OnEntered(Collider other)
    {
        if (other.Get<IEntity>() is { } entity)
        {
            _candidates.Add(entity);
            _knownChanges = Unknown;
        }
    }

    public void OnLeft(Collider other)
    {
        if (other.Get<IEntity>() is { } entity && _candidates.Remove(entity))
        {
            _viewer.RemoveFromView(entity);
            _knownChanges = Unknown;
        }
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
        if (_viewer.CurrentView.Changes == _knownChanges)
            Watch();
        else
            LookAround();
    }

    /// <summary>Looks at everything that is near, and at what others have put into the view.</summary>
    private void LookAround()
    {
        _watched.Clear();
        var seen = 0;
        foreach (var candidate in _candidates)
        {
            var visible = IsVisible(candidate);
            if (visible)
            {
                _viewer.AddToView(candidate);
                seen++;
            }
            else
                _viewer.RemoveFromView(candidate);
            // Units never change sides, so allies stay in sight as long as they are near.
            if (candidate is IConquerable || !IsAlly(candidate))
                _watched.Add(new Sight(candidate, visible));
        }
        var view = _viewer.CurrentView;
        if (seen != view.Count)
        {
            foreach (var entity in view)
            {
                if (!IsVisible(entity))
                    _viewer.RemoveFromView(entity);
            }
        }
        _knownChanges = seen == view.Count ? view.Changes : Unknown;
    }

    /// <summary>Looks at those only who may have come into sight or gone out of it while they were near.</summary>
    private void Watch()
    {
        for (var i = 0; i < _watched.Count; i++)
        {
            var (entity, seen) = _watched[i];
            if (IsVisible(entity) == seen)
                continue;
            _watched[i] = new Sight(entity, !seen);
            if (seen)
                _viewer.RemoveFromView(entity);
            else
                _viewer.AddToView(entity);
        }
        _knownChanges = _viewer.CurrentView.Changes;
    }

    private bool IsVisible(IEntity entity)
    {
        if (IsAlly(entity))
            return true;
        var eye = Object.Position;
        var way = entity.Object.Position - eye;
        var distance = way.Length();
        return distance <= _volume.Radius && !Physics.Raycast(eye, way, distance, _obstacleLayer);
    }

    private bool IsAlly(IEntity entity) => entity is IHasTeam { Team: var team } && team == _viewer.Team;

    /// <summary>Hands the view of a terrain that was taken over to its new side.</summary>
    private void CheckChangedTeam()
    {
        if (_viewer.Team == _team)
            return;
        Clear(_team);
        _team = _viewer.Team;
        _knownChanges = Unknown;
        foreach (var entity in _viewer.CurrentView)
            (entity as IHasVisibility)?.AddViewer(_team);
    }

    private void Clear(Team team)
    {
        foreach (var entity in _viewer.CurrentView)
            (entity as IHasVisibility)?.RemoveViewer(team);
    }

    private readonly record struct Sight(IEntity Entity, bool Seen);
}
