using System.Numerics;
using Engine.Navigation;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.StateMachines;
using Taloran.Shared.Game.Util;

namespace Taloran.Benchmarks.Battles;

/// <summary>Follows a battle tick by tick and records what a spectator would enjoy or find strange.</summary>
internal sealed class BattleObserver
{
    private const float StandstillDistance = 0.3f;

    /// <summary>The distance within which troops should not ignore an enemy.</summary>
    private const float NearbyDistance = 2;

    /// <summary>How long a troop may take to set out after an order, in seconds.</summary>
    private const float ReactionTime = 3;

    private readonly ComputerBattle _battle;
    private readonly Dictionary<TroopEntity, Standstill> _standstills = [];
    private readonly Dictionary<TroopEntity, float> _disorders = [];
    private readonly Dictionary<(TroopEntity, TroopEntity), float> _squeezes = [];
    private readonly Dictionary<TroopEntity, (Vector3 Place, float Until)> _pendingOrders = [];
    private readonly HashSet<string> _contested = [];
    private readonly HashSet<string> _battlegrounds = [];
    private float _lull;
    private int _fightingTicks;
    private int _ticks;
    private int _troopTicks;
    private int _idleTroopTicks;

    public BattleObserver(ComputerBattle battle)
    {
        _battle = battle;
        foreach (var terrain in battle.State.Get<TerrainEntity>())
        {
            terrain.OnConquer.Action += () =>
            {
                Conquests++;
                _contested.Add(terrain.NodeId);
            };
        }
        foreach (var player in battle.State.Get<PlayerEntity>())
            player.OnTierUpgrade.Action += () => Tier = Math.Max(Tier, (int)player.Tier);
        battle.Room.Simulation.ActionQueue.OnExecuted += action =>
        {
            if (action is not MoveAction move)
                return;
            foreach (var troop in battle.State.Get<TroopEntity>(move.Troops).Where(static troop => troop.CanMove))
                _pendingOrders.TryAdd(troop, (troop.Position, battle.Seconds + ReactionTime));
        };
        battle.State.OnRemovedEntity += entity =>
        {
            if (entity is not TroopEntity troop)
                return;
            Deaths++;
            ObeyedOrders += _pendingOrders.Remove(troop) ? 1 : 0;
            _standstills.Remove(troop);
            _disorders.Remove(troop);
            var ground = battle.State.Get<TerrainEntity>().MinBy(terrain => Vector3.Distance(terrain.Position, troop.Position))!;
            _battlegrounds.Add(ground.NodeId);
        };
    }

    public int Conquests { get; private set; }

    /// <summary>The number of terrains that were conquered at least once.</summary>
    public int ContestedTerrains => _contested.Count;

    /// <summary>The number of terrains on or near which troops have died.</summary>
    public int Battlegrounds => _battlegrounds.Count;

    public int Deaths { get; private set; }

    /// <summary>The highest tier that a team has reached.</summary>
    public int Tier { get; private set; } = 1;

    /// <summary>The fraction of the battle during which any troops fought.</summary>
    public float Fighting => _fightingTicks / _battle.Seconds * Clock.TickSize;

    /// <summary>The average number of troops on the field.</summary>
    public float Troops => (float)_troopTicks / _ticks;

    /// <summary>The fraction of their time that troops were idle.</summary>
    public float Idle => (float)_idleTroopTicks / _troopTicks;

    /// <summary>
    /// How many times a troop has obeyed an order. A troop obeys if it sets out, meets an enemy or dies soon after the order.
    /// Orders to troops that cannot move do not count.
    /// </summary>
    public int ObeyedOrders { get; private set; }

    /// <summary>How many times a troop has stayed where it was after an order. Orders to troops that cannot move do not count.</summary>
    public int IgnoredOrders { get; private set; }

    /// <summary>The longest time without any fighting, in seconds. Ignores pauses that end before the first death.</summary>
    public float LongestLull { get; private set; }

    /// <summary>
    /// The longest time that a troop on the march or next to an enemy stood still without fighting, in seconds.
    /// </summary>
    public float LongestStandstill { get; private set; }

    /// <summary>The longest time that a troop on a terrain was out of formation without fighting, in seconds.</summary>
    public float LongestDisorder { get; private set; }

    /// <summary>
    /// The longest time that two troops were closer to each other than half the sum of their radii, in seconds.
    /// </summary>
    public float LongestSqueeze { get; private set; }

    /// <summary>The greatest distance of any troop beyond the edge of the field.</summary>
    public float FarthestOutside { get; private set; }

    public void Observe()
    {
        var troops = _battle.State.Get<TroopEntity>();
        var fighting = false;
        _ticks++;
        _troopTicks += troops.Count;
        foreach (var troop in troops)
        {
            fighting |= troop.TroopStatus == TroopStatus.Attacking;
            _idleTroopTicks += troop.TroopStatus == TroopStatus.Idle ? 1 : 0;
            MeasureStandstill(troop);
            CheckOrder(troop);
            CheckFormation(troop);
            var inside = Vector2.Clamp(new(troop.Position.X, troop.Position.Z), Utils.WorldBounds.Min, Utils.WorldBounds.Max);
            FarthestOutside = MathF.Max(FarthestOutside, Vector2.Distance(inside, new(troop.Position.X, troop.Position.Z)));
            foreach (var other in troops)
            {
                if (other.Id > troop.Id)
                    CheckSpacing(troop, other);
            }
        }
        _fightingTicks += fighting ? 1 : 0;
        _lull = fighting ? 0 : _lull + Clock.TickSize;
        if (Deaths > 0)
            LongestLull = MathF.Max(LongestLull, _lull);
    }

    private void MeasureStandstill(TroopEntity troop)
    {
        var waiting = troop.TroopStatus != TroopStatus.Attacking && (troop.Group is DynamicGroupEntity || IsBesideEnemy(troop));
        if (!waiting || !_standstills.TryGetValue(troop, out var standstill) || Vector3.Distance(standstill.Place, troop.Position) > StandstillDistance)
            standstill = new Standstill(troop.Position, 0);
        _standstills[troop] = standstill with { Seconds = standstill.Seconds + Clock.TickSize };
        LongestStandstill = MathF.Max(LongestStandstill, standstill.Seconds);
    }

    /// <summary>
    /// Whether the troop is next to an enemy that it can fight. Always false for siege engines, which only fight walls.
    /// </summary>
    private bool IsBesideEnemy(TroopEntity troop)
    {
        if (troop.GetComponent<SiegeStateMachineBehaviour>() != null)
            return false;
        foreach (var target in _battle.State.Get<ITarget>().Members)
        {
            if (target.Team != troop.Team && troop.CanEngage(target) && Vector3.Distance(target.Position, troop.Position) <= NearbyDistance)
                return true;
        }
        return false;
    }

    private void CheckOrder(TroopEntity troop)
    {
        if (!_pendingOrders.TryGetValue(troop, out var order))
            return;
        if (troop.TroopStatus == TroopStatus.Attacking || troop.EngagementTarget != null || Vector3.Distance(order.Place, troop.Position) > StandstillDistance)
            ObeyedOrders++;
        else if (_battle.Seconds > order.Until)
            IgnoredOrders++;
        else
            return;
        _pendingOrders.Remove(troop);
    }

    private void CheckFormation(TroopEntity troop)
    {
        var outOfPlace = troop.Group is TerrainEntity garrison && troop.TroopStatus != TroopStatus.Attacking && troop.EngagementTarget == null
            && garrison.Formation.TryGetValue(troop, out var slot) && Vector3.Distance(slot, troop.Position) > StandstillDistance;
        _disorders[troop] = outOfPlace ? _disorders.GetValueOrDefault(troop) + Clock.TickSize : 0;
        LongestDisorder = MathF.Max(LongestDisorder, _disorders[troop]);
    }

    private void CheckSpacing(TroopEntity one, TroopEntity other)
    {
        var minDistance = Radius(one) + Radius(other);
        if (Vector3.DistanceSquared(one.Position, other.Position) >= minDistance * minDistance / 4)
        {
            _squeezes.Remove((one, other));
            return;
        }
        var seconds = _squeezes[(one, other)] = _squeezes.GetValueOrDefault((one, other)) + Clock.TickSize;
        LongestSqueeze = MathF.Max(LongestSqueeze, seconds);
    }

    private static float Radius(TroopEntity troop) => troop.GetComponent<NavigationAgent>()!.Radius;

    private readonly record struct Standstill(Vector3 Place, float Seconds);
}
