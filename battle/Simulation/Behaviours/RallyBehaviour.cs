using Engine.Content;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Creates an empty group that can lead troops along a path.</summary>
public delegate DynamicGroupEntity DynamicGroupFunction();

/// <summary>Sends a terrain's troops on to the rally point that their team has chosen.</summary>
public sealed class RallyBehaviour : SimulationBehaviour
{
    [Authored(Optional = true)]
    private float _rallyTime = 1;

    private readonly List<TroopEntity> _rallied = [];
    private TerrainEntity _terrain = null!;
    private PathFinder _finder = null!;
    private DynamicGroupFunction _dynamicGroupFunction = null!;
    private float _time;

    public void Bind(PathFinder finder, DynamicGroupFunction dynamicGroupFunction)
    {
        _finder = finder;
        _dynamicGroupFunction = dynamicGroupFunction;
    }

    protected override void OnCreated() => _terrain = Require<TerrainEntity>();

    protected override void Simulate(float step)
    {
        _time += step;
        if (_time < _rallyTime)
            return;
        Rally();
        _time = 0;
    }

    private void Rally()
    {
        Rally(Team.Home);
        Rally(Team.Visitor);
    }

    private void Rally(Team team)
    {
        if (_terrain.RallyTo(team) is { Length: > 0 } node)
            Rally(team, node);
    }

    private void Rally(Team team, string node)
    {
        _rallied.Clear();
        foreach (var troop in State.Get<TroopEntity>())
        {
            if (troop.Team == team && _terrain.CanRally(troop))
                _rallied.Add(troop);
        }
        // Groups remove waypoints from their path as they walk, so each needs its own path.
        foreach (var troop in _rallied)
        {
            if (troop.Group is DynamicGroupEntity group && group.Path.Target.Terrain == _terrain)
                group.Path = CreatePath(node);
        }
        _rallied.RemoveAll(static troop => troop.Group is DynamicGroupEntity);
        if (_rallied.Count == 0)
            return;
        var newGroup = _dynamicGroupFunction();
        newGroup.Position = _rallied.Centroid();
        newGroup.Path = CreatePath(node);
        newGroup.AddAll(_rallied);
        State.Add(newGroup);
    }

    private Path CreatePath(string node) => new(new Waypoint(_terrain), _finder.Get(node));
}
