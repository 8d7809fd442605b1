using System.Numerics;
using Engine.Content;
using Engine.Navigation;
using Logging;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.Formations;

/// <summary>
/// Formation movement: assigns a slot in the formation to each troop of a group, leads the group along its path, and makes
/// troops far from their slots walk faster.
/// </summary>
public sealed class FormationBehaviour : SimulationBehaviour
{
    private const string LogTag = "FormationBehaviour";
    private const float WaypointThreshold = 0.5f;
    private const float NavigableDistance = 0.1f;
    private const float MinDistance = 0.0001f;

    // How far a troop may be from a waypoint when its group passes it, in world units. Troops that are further away have fallen behind.
    private const float MaxLag = 3;
    private const float CornerRadius = 2.5f;

    /// <summary>Whether the group is destroyed when it has no troops left.</summary>
    [Authored(Optional = true)]
    private bool _selfDestroyIfEmpty;

    /// <summary>The speed factor of a troop that is at its slot while others are not.</summary>
    [Authored(Optional = true)]
    private float _minFormationDrift = 0.9f;

    /// <summary>The speed factor of the troop farthest from its slot.</summary>
    [Authored(Optional = true)]
    private float _maxFormationDrift = 1.1f;

    private readonly SmartFormationStrategy _formationStrategy = new();
    private readonly List<SlotAssignment> _assignments = [];

    // Troops that have fallen behind, with the corners of the road that they have yet to reach. The direct path to their slots
    // could lead through a river.
    private readonly Dictionary<TroopEntity, Queue<Waypoint>> _stragglers = [];
    private Path? _path;
    private readonly List<float> _distances = [];
    private IReadOnlyList<FormationElement> _elements = [];
    private Vector3 _arrangedPosition;
    private int _arrangedChanges;
    private NavigationAgent? _agent;
    private IGroup _group = null!;

    protected override void OnCreated()
    {
        _agent = Get<NavigationAgent>();
        _group = Require<IGroup>();
    }

    protected override void OnStarted()
    {
        Object.Position = _group.Position;
        Object.Rotation = Quaternion.Identity;
        Move();
    }

    protected override void Simulate(float step)
    {
        if (_selfDestroyIfEmpty && _group.Troops.Count == 0)
            _group.Destroy(0);
        else
            Move();
    }

    private void Move()
    {
        var path = _group.Path;
        if (path != _path)
        {
            _path = path;
            _stragglers.Clear();
        }
        if (path.Count >= 2 && ReachedWaypoint(path.Next, WaypointThreshold))
        {
            var passed = path.Pop();
            foreach (var troop in _group.Troops)
            {
                if (_stragglers.TryGetValue(troop, out var corners))
                    corners.Enqueue(passed);
                else if (Vector3.Distance(troop.Position, passed.Position) > MaxLag)
                    _stragglers.Add(troop, new Queue<Waypoint>([passed]));
                else
                    SetWaypoints(troop, passed, path.Next);
            }
        }
        if (path.Count > 0)
            MoveTo(path.Next);
    }

    private static void SetWaypoints(TroopEntity troop, Waypoint passed, Waypoint next) =>
        (troop.PreviousWaypoint, troop.NextWaypoint) = (passed.Position, next.Position);

    /// <summary>Leads troops that have fallen behind from corner to corner until they have caught up.</summary>
    private void LeadStragglers()
    {
        foreach (var (troop, slot, _, _) in _assignments)
        {
            if (!_stragglers.TryGetValue(troop, out var corners))
                continue;
            if (Vector3.Distance(troop.Position, corners.Peek().Position) <= CornerRadius)
                SetWaypoints(troop, corners.Dequeue(), corners.Count > 0 ? corners.Peek() : _group.Path.Next);
            _group.Formation[troop] = corners.Count > 0 ? corners.Peek().Position : slot;
            if (corners.Count == 0)
                _stragglers.Remove(troop);
        }
    }

    private bool ReachedWaypoint(Waypoint waypoint, float threshold) =>
        Vector3.Distance(Object.Position, waypoint.Position) <= threshold;

    private void MoveTo(Waypoint waypoint)
    {
        Arrange();
        if (_assignments.Count == 0)
            return;
        if (_stragglers.Count > 0)
            LeadStragglers();
        var farthest = 0f;
        _distances.Clear();
        foreach (var assignment in _assignments)
        {
            var distance = Vector3.Distance(assignment.Troop.Position, assignment.Slot);
            _distances.Add(distance);
            farthest = MathF.Max(farthest, distance);
        }
        var fastest = 0f;
        for (var i = 0; i < _assignments.Count; i++)
        {
            var haste = farthest < MinDistance ? 1 : Math.Clamp(_distances[i] / farthest, 0, 1);
            var speed = _assignments[i].Speed * (_minFormationDrift + (_maxFormationDrift - _minFormationDrift) * haste);
            if (float.IsNaN(speed))
                Logger.LogWarn(LogTag, $"Got speed NaN: {speed} with {_minFormationDrift} {_maxFormationDrift} {_distances[i]} {farthest}");
            _assignments[i].Troop.Speed = speed;
            fastest = MathF.Max(fastest, speed);
        }
        if (_agent == null)
            return;
        _agent.Speed = fastest;
        _agent.SetDestination(waypoint.Position);
    }

    /// <summary>
    /// Assigns the slots. They only change if the group moves, if troops join or leave, or if the normal speed of a troop changes.
    /// </summary>
    private void Arrange()
    {
        var (position, changes, speedChanged) = (Object.Position, _group.Troops.ChangeCount, HasSpeedChanged());
        if (position == _arrangedPosition && changes == _arrangedChanges && !speedChanged)
            return;
        if (changes != _arrangedChanges || speedChanged)
            _elements = _formationStrategy.Format(_group.Troops);
        (_arrangedPosition, _arrangedChanges) = (position, changes);
        var formation = _group.Formation;
        formation.Clear();
        _assignments.Clear();
        // Uses an index because a foreach loop over an interface would allocate an enumerator each time.
        for (var i = 0; i < _elements.Count; i++)
        {
            var (troop, offset, speed) = _elements[i];
            var slot = formation[troop] = Sample(offset);
            _assignments.Add(new SlotAssignment(troop, slot, speed, troop.OriginalSpeed));
        }
    }

    /// <summary>Whether the speed of a troop has changed since the slots were last assigned.</summary>
    private bool HasSpeedChanged()
    {
        foreach (var assignment in _assignments)
        {
            if (assignment.Troop.OriginalSpeed != assignment.OriginalSpeed)
                return true;
        }
        return false;
    }

    /// <summary>Returns the world position of a slot, moved to a place nearby where troops can stand, if there is one.</summary>
    private Vector3 Sample(Vector3 offset)
    {
        var position = Object.ToWorld(offset);
        return Scene.Navigation.Sample(position, NavigableDistance) ?? position;
    }

    private readonly record struct SlotAssignment(TroopEntity Troop, Vector3 Slot, float Speed, float OriginalSpeed);
}
