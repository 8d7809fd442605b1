using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Entities.Mirrors;
using Taloran.Shared.Game.Entities.Serializers;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net.Serializer;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities;

/// <summary>A node of the map. Teams can conquer it, construct buildings on it and gather troops there.</summary>
public sealed class TerrainEntity : Entity, IConquerable, IHasVisibility, IHasFieldOfView, IGroup
{
    /// <summary>The maximum distance between a slot and the building that occupies it.</summary>
    private const float SlotTolerance = 0.1f;

    [SyncProperty] private readonly Property<string?> _nodeId = new();
    [SyncProperty(typeof(PositionMirror)), NetworkSerializer(typeof(PositionSerializer))] private readonly Property<Vector3> _position = new();
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _controllingTeam = new();
    [SyncProperty(typeof(VisibilityMirror))] private readonly Property<byte> _visibilityMask = new();
    [SyncProperty, NetworkSerializer(typeof(ResourceTypeArraySerializer))] private readonly Property<ResourceType[]?> _resources = new();
    [SyncProperty, NetworkSerializer(typeof(Vector3ArraySerializer))] private readonly Property<Vector3[]?> _slotsOffset = new();
    [SyncProperty] private readonly Property<string?> _homeRallyTo = new();
    [SyncProperty] private readonly Property<string?> _visitorRallyTo = new();
    [SyncProperty] private readonly TriggerProperty _onConquer = new();

    public string NodeId
    {
        get => _nodeId.Value ?? "";
        set => _nodeId.Value = value;
    }

    public Vector3 Position { get => _position.Value; set => _position.Value = value; }

    /// <summary>The team that holds the terrain.</summary>
    public Team ControllingTeam { get => _controllingTeam.Value; set => _controllingTeam.Value = value; }

    public Team Team => ControllingTeam;

    public byte VisibilityMask { get => _visibilityMask.Value; set => _visibilityMask.Value = value; }

    /// <summary>The resources that collectors can gather on the terrain.</summary>
    public ResourceType[] Resources
    {
        get => _resources.Value ?? [];
        set => _resources.Value = value;
    }

    /// <summary>The building slots from the Home team's point of view, as offsets from the terrain's centre.</summary>
    public Vector3[] SlotsOffset
    {
        get => _slotsOffset.Value ?? [];
        set => _slotsOffset.Value = value;
    }

    /// <summary>The node to which Home's troops continue from this terrain. Null or empty if they stay.</summary>
    public string? HomeRallyTo { get => _homeRallyTo.Value; set => _homeRallyTo.Value = value; }

    /// <summary>The node to which Visitor's troops continue from this terrain. Null or empty if they stay.</summary>
    public string? VisitorRallyTo { get => _visitorRallyTo.Value; set => _visitorRallyTo.Value = value; }

    public ITrigger OnConquer => _onConquer;

    public PerTeam<int> VisibleCount { get; } = new();

    public LiveSet<IEntity> CurrentView { get; } = new();

    public Team ConquestingTeam { get; set; }

    public float ConquestTime { get; set; }

    public bool BeingConquested => ConquestTime > 0;

    /// <summary>Contains only this terrain because the garrison does not march anywhere.</summary>
    public Path Path { get; private set; } = new();

    public LiveSet<TroopEntity> Troops { get; } = new();

    public Dictionary<TroopEntity, Vector3> Formation { get; } = [];

    public TerrainData Data => (TerrainData)EntityData;

    public float FieldOfView => Data.FieldOfView;

    public float ConquestRadius => Data.ConquestRadius;

    public float ConquestRequiredTime => Data.ConquestRequiredTime;

    public bool AlwaysVisible => false;

    public int SlotsCount => SlotsOffset.Length;

    /// <summary>The positions of the building slots. They are rotated when Visitor holds the terrain.</summary>
    public IEnumerable<Vector3> Slots => SlotsOffset.Select(PositionWithOffset);

    /// <summary>Returns the node to which a team's troops continue from this terrain, or null if they stay.</summary>
    /// <param name="team">The team in the simulation, even if this terrain belongs to a presentation.</param>
    public string? RallyTo(Team team)
    {
        var node = team == Team.Home ? HomeRallyTo : VisitorRallyTo;
        // Null becomes an empty string when it is sent over the network.
        return string.IsNullOrEmpty(node) ? null : node;
    }

    public bool HasRally(Team team) => RallyTo(team) != null;

    /// <summary>Returns whether an entity is in the area where troops gather.</summary>
    public bool Contains(IPositionable other) => Vector3.Distance(other.Position, Position) < Data.Radius;

    /// <summary>Returns whether a troop is in the area of this terrain and does not belong to a group with another destination.</summary>
    public bool CanRally(TroopEntity troop) => (troop.Group == null || troop.Group.Path.Target.Terrain == this) && Contains(troop);

    public bool CanGroup(TroopEntity other) =>
        other.Group != this && CanRally(other) && other.Team == ControllingTeam && !HasRally(ControllingTeam);

    public bool HasResource(ResourceType type) => Resources.Contains(type);

    public bool HasAnyResource(IEnumerable<ResourceType> types) => types.Any(HasResource);

    /// <summary>
    /// Converts an offset to a position, from the point of view of the team that holds the terrain. Returns the centre if no team
    /// holds it.
    /// </summary>
    public Vector3 PositionWithOffset(Vector3 offset) => Position + offset * ControllingTeam.Orientation().Z;

    /// <summary>Returns the building at a position, or null.</summary>
    public T? FindBuilding<T>(Vector3 position) where T : BuildingEntity
    {
        foreach (var building in State.Get<T>().Members)
        {
            if (Vector3.Distance(building.Position, position) < SlotTolerance)
                return building;
        }
        return null;
    }

    /// <summary>Returns the buildings in the terrain's slots, in the order of the slots.</summary>
    public IEnumerable<T> FindBuildings<T>() where T : BuildingEntity
    {
        foreach (var offset in SlotsOffset)
        {
            if (FindBuilding<T>(PositionWithOffset(offset)) is { } building)
                yield return building;
        }
    }

    public IEnumerable<BuildingEntity> FindBuildings() => FindBuildings<BuildingEntity>();

    /// <summary>Returns the building at this type's fixed position. Returns null if there is no building or no such position.</summary>
    public T? FindCustomBuilding<T>(BuildingData data) where T : BuildingEntity =>
        data.StaticOffset is { } offset ? FindBuilding<T>(PositionWithOffset(offset)) : null;

    /// <summary>Returns all buildings of this type, in slots or at their fixed position.</summary>
    public IEnumerable<T> FindBuildings<T>(BuildingData data) where T : BuildingEntity
    {
        if (FindCustomBuilding<T>(data) is { } custom)
            yield return custom;
        foreach (var building in FindBuildings<T>())
        {
            if (building.EntityData == data)
                yield return building;
        }
    }

    public IEnumerable<BuildingEntity> FindBuildings(BuildingData data) => FindBuildings<BuildingEntity>(data);

    public bool HasBuildings() => FindBuildings().Any();

    /// <summary>Returns the slots without a building.</summary>
    public IEnumerable<Vector3> FindNextAvailableSlots() => Slots.Where(slot => FindBuilding<BuildingEntity>(slot) == null);

    /// <summary>Returns the first slot without a building, or null.</summary>
    public Vector3? FindNextAvailableSlot()
    {
        foreach (var offset in SlotsOffset)
        {
            var slot = PositionWithOffset(offset);
            if (FindBuilding<BuildingEntity>(slot) == null)
                return slot;
        }
        return null;
    }

    public bool HasUsedAllSlots() => FindNextAvailableSlot() == null;

    /// <summary>
    /// Returns whether the terrain already has the maximum number of buildings of this type. Buildings with a fixed position have a maximum
    /// of one.
    /// </summary>
    public bool HasReachedMaxLimitOf(BuildingData data) =>
        FindBuildings().Count(building => building.Key == data.Key) >= data.Limit || FindCustomBuilding<BuildingEntity>(data) != null;

    /// <summary>Returns the direction that a building at this position faces: towards the middle of the terrain.</summary>
    public BuildingDirection GetBuildingDirection(Vector3? position) =>
        position?.X > Position.X ? BuildingDirection.Left : BuildingDirection.Right;

    protected override void OnInitialized()
    {
        BindObjectPosition(_position);
        Path = new Path(new Waypoint(this));
    }
}
