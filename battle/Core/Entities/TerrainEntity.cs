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

/// <summary>A node of the map: a place to hold, to build on and to gather troops.</summary>
public sealed class TerrainEntity : Entity, IConquerable, IHasVisibility, IHasFieldOfView, IGroup
{
    /// <summary>How near to a slot a building stands that occupies it.</summary>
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

    /// <summary>The side that holds the terrain.</summary>
    public Team ControllingTeam { get => _controllingTeam.Value; set => _controllingTeam.Value = value; }

    public Team Team => ControllingTeam;

    public byte VisibilityMask { get => _visibilityMask.Value; set => _visibilityMask.Value = value; }

    /// <summary>What collectors can gather here.</summary>
    public ResourceType[] Resources
    {
        get => _resources.Value ?? [];
        set => _resources.Value = value;
    }

    /// <summary>The building slots as offsets from the centre, laid out for the Home side.</summary>
    public Vector3[] SlotsOffset
    {
        get => _slotsOffset.Value ?? [];
        set => _slotsOffset.Value = value;
    }

    /// <summary>The node to which Home's troops are sent on from here; null when they stay.</summary>
    public string? HomeRallyTo { get => _homeRallyTo.Value; set => _homeRallyTo.Value = value; }

    /// <summary>The node to which Visitor's troops are sent on from here; null when they stay.</summary>
    public string? VisitorRallyTo { get => _visitorRallyTo.Value; set => _visitorRallyTo.Value = value; }

    public ITrigger OnConquer => _onConquer;

    public PerTeam<int> VisibleCount { get; } = new();

    public LiveSet<IEntity> CurrentView { get; } = new();

    public Team ConquestingTeam { get; set; }

    public float ConquestTime { get; set; }

    public bool BeingConquested => ConquestTime > 0;

    /// <summary>The terrain itself: its group never moves.</summary>
    public Path Path { get; private set; } = new();

    public LiveSet<TroopEntity> Troops { get; } = new();

    public Dictionary<TroopEntity, Vector3> Formation { get; } = [];

    public TerrainData Data => (TerrainData)EntityData;

    public float FieldOfView => Data.FieldOfView;

    public float ConquestRadius => Data.ConquestRadius;

    public float ConquestRequiredTime => Data.ConquestRequiredTime;

    public bool AlwaysVisible => false;

    public int SlotsCount => SlotsOffset.Length;

    /// <summary>Where buildings can stand; the layout turns with the side that holds the terrain.</summary>
    public IEnumerable<Vector3> Slots => SlotsOffset.Select(PositionWithOffset);

    /// <summary>The node to which a side's troops are sent on from here, or null.</summary>
    public string? RallyTo(Team team)
    {
        var node = team == Team.Home ? HomeRallyTo : VisitorRallyTo;
        // A missing text arrives from the network as an empty one.
        return string.IsNullOrEmpty(node) ? null : node;
    }

    public bool HasRally(Team team) => RallyTo(team) != null;

    /// <summary>Whether something stands in the area where troops gather.</summary>
    public bool Contains(IPositionable other) => Vector3.Distance(other.Position, Position) < Data.Radius;

    /// <summary>Whether a troop has arrived here, as a loose one or with a group that was bound for this terrain.</summary>
    public bool CanRally(TroopEntity troop) => (troop.Group == null || troop.Group.Path.Target.Terrain == this) && Contains(troop);

    public bool CanGroup(TroopEntity other) =>
        other.Group != this && CanRally(other) && other.Team == ControllingTeam && !HasRally(ControllingTeam);

    public bool HasResource(ResourceType type) => Resources.Contains(type);

    public bool HasAnyResource(IEnumerable<ResourceType> types) => types.Any(HasResource);

    /// <summary>Where an offset leads, seen from the side that holds the terrain; to the centre when nobody does.</summary>
    public Vector3 PositionWithOffset(Vector3 offset) => Position + offset * ControllingTeam.Orientation().Z;

    /// <summary>The building that stands at a point, or null.</summary>
    public T? FindBuilding<T>(Vector3 position) where T : BuildingEntity
    {
        foreach (var building in State.Get<T>().Members)
        {
            if (Vector3.Distance(building.Position, position) < SlotTolerance)
                return building;
        }
        return null;
    }

    /// <summary>The buildings in the terrain's slots, in the order of the slots.</summary>
    public IEnumerable<T> FindBuildings<T>() where T : BuildingEntity
    {
        foreach (var offset in SlotsOffset)
        {
            if (FindBuilding<T>(PositionWithOffset(offset)) is { } building)
                yield return building;
        }
    }

    public IEnumerable<BuildingEntity> FindBuildings() => FindBuildings<BuildingEntity>();

    /// <summary>The building of a kind that has a place of its own, or null.</summary>
    public T? FindCustomBuilding<T>(BuildingData data) where T : BuildingEntity =>
        data.StaticOffset is { } offset ? FindBuilding<T>(PositionWithOffset(offset)) : null;

    /// <summary>All buildings of one kind, wherever that kind stands.</summary>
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

    /// <summary>The slots without a building.</summary>
    public IEnumerable<Vector3> FindNextAvailableSlots() => Slots.Where(slot => FindBuilding<BuildingEntity>(slot) == null);

    /// <summary>The first slot without a building, or null.</summary>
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

    /// <summary>Whether no further building of a kind fits on the terrain.</summary>
    public bool HasReachedMaxLimitOf(BuildingData data) =>
        FindBuildings().Count(building => building.Key == data.Key) >= data.Limit || FindCustomBuilding<BuildingEntity>(data) != null;

    /// <summary>The side to which a building at a point faces: towards the middle of the terrain.</summary>
    public BuildingDirection GetBuildingDirection(Vector3? position) =>
        position?.X > Position.X ? BuildingDirection.Left : BuildingDirection.Right;

    protected override void OnInitialized()
    {
        BindObjectPosition(_position);
        Path = new Path(new Waypoint(this));
    }
}
