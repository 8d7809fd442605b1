using System.Numerics;
using Engine;
using Taloran.Battle.Tests.Core;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Battle.Tests.Entities;

/// <summary>A registry with entities that are not simulated. Only the test changes them.</summary>
internal sealed class TestWorld : IDisposable
{
    private readonly EngineHost _host = new(new HostSettings { StepLength = TestClock.TickSize });
    private uint _lastId;

    public TestWorld()
    {
        Clock = _host.Create("Clock").Add<TestClock>();
        Clock.Run(0);
    }

    public TestClock Clock { get; }

    public State State { get; } = new();

    public void Dispose() => _host.Dispose();

    /// <summary>Creates an entity. Unless it is read-only, also calls <paramref name="prepare"/> and registers the entity.</summary>
    public T Create<T>(EntityData data, Action<T>? prepare = null, bool readOnly = false) where T : Entity, new()
    {
        var entity = _host.Create(data.Name).Add<T>();
        entity.EntityData = data;
        entity.Initialize(Clock, readOnly);
        if (readOnly)
            return entity;
        entity.Id = ++_lastId;
        prepare?.Invoke(entity);
        State.Add(entity);
        return entity;
    }

    public TerrainEntity Terrain(string node, float z, Team team = Team.None, float x = 0) =>
        Create<TerrainEntity>(new TerrainData { Name = "Terrain", Radius = 2 }, terrain =>
        {
            terrain.NodeId = node;
            terrain.Position = new Vector3(x, 0, z);
            terrain.ControllingTeam = team;
            terrain.SlotsOffset = [new Vector3(1, 0, 0.5f), new Vector3(-1, 0, 0.5f)];
        });

    public TroopEntity Troop(Team team, float z, TroopAttributes? attributes = null, params EntityClass[] exclusiveTargets) =>
        Create<TroopEntity>(new TroopData { Name = "Troop", ExclusiveTargets = exclusiveTargets }, troop =>
        {
            troop.Card = new BarrackCard(null!, 1, attributes ?? new TroopAttributes { MaxHealth = 100, AttackingRange = 1, FieldOfView = 4 }, null!);
            troop.Team = team;
            troop.Position = new Vector3(0, 0, z);
        });

    /// <summary>Sends troops along a path as a marching group.</summary>
    public DynamicGroupEntity March(Path path, params TroopEntity[] troops)
    {
        var group = Create<DynamicGroupEntity>(new EntityData { Name = "Group" });
        group.Path = path;
        group.AddAll(troops);
        foreach (var troop in troops)
            troop.TroopStatus = TroopStatus.Moving;
        return group;
    }

    public T Building<T>(BuildingData data, Team team, Vector3 position, string node, Action<T>? prepare = null) where T : BuildingEntity, new() =>
        Create<T>(data, building =>
        {
            building.Team = team;
            building.Position = position;
            building.NodeId = node;
            prepare?.Invoke(building);
        });
}
