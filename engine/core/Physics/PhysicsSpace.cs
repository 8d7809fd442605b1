using System.Numerics;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>
/// The colliders and volumes of a scene. They do not interact with those of other scenes. In queries, an empty layer name means all
/// layers.
/// </summary>
public sealed class PhysicsSpace
{
    private readonly Scene _scene;
    private readonly VolumeTracker _tracker = new();
    private readonly List<Collider> _colliders = [];

    // Colliders by layer, for layers that have been queried.
    private readonly Dictionary<string, List<Collider>> _layers = [];
    private int _listedChanges = -1;

    // Caches the last layer that was queried: some code queries the same one hundreds of times in a row.
    private string? _latestLayer;
    private List<Collider> _latestColliders = [];

    internal PhysicsSpace(Scene scene)
    {
        _scene = scene;
        // At the end of each tick, volumes report everything that has entered or left since the last one.
        scene.Moved += () => _tracker.Report(_colliders);
    }

    private bool AreLayersCurrent => _listedChanges == _scene.LayerChanges;

    /// <summary>Finds the colliders on the given layer that touch a sphere.</summary>
    public void OverlapSphere(Vector3 centre, float radius, string layer, List<Collider> found)
    {
        found.Clear();
        foreach (var collider in GetColliders(layer))
        {
            var reach = radius + collider.Radius;
            if (Vector3.DistanceSquared(collider.WorldCentre, centre) <= reach * reach)
                found.Add(collider);
        }
    }

    /// <summary>Finds the colliders on the given layer that touch a rotated box.</summary>
    public void OverlapBox(Vector3 centre, Vector3 halfSizes, Quaternion rotation, string layer, List<Collider> found)
    {
        found.Clear();
        var back = Quaternion.Inverse(rotation);
        foreach (var collider in GetColliders(layer))
        {
            var local = Vector3.Transform(collider.WorldCentre - centre, back);
            var nearest = Vector3.Clamp(local, -halfSizes, halfSizes);
            if (Vector3.DistanceSquared(local, nearest) <= collider.Radius * collider.Radius)
                found.Add(collider);
        }
    }

    /// <summary>Whether a ray of the given length hits a collider on the given layer.</summary>
    public bool Raycast(Vector3 origin, Vector3 direction, float distance, string layer)
    {
        var colliders = GetColliders(layer);
        if (colliders.Count == 0)
            return false;
        var unit = Unit(direction);
        foreach (var collider in colliders)
        {
            if (FindHitDistance(collider, origin, unit, distance, 0) is not null)
                return true;
        }
        return false;
    }

    /// <summary>Finds all colliders on the given layer that a ray hits, nearest first.</summary>
    public void RaycastAll(Vector3 origin, Vector3 direction, float distance, string layer, List<RayHit> hits) =>
        SphereCastAll(origin, 0, direction, distance, layer, hits);

    /// <summary>Finds all colliders on the given layer that a moving sphere hits, nearest first. Those that it touches at the start have distance 0.</summary>
    public void SphereCastAll(Vector3 origin, float radius, Vector3 direction, float distance, string layer, List<RayHit> hits)
    {
        hits.Clear();
        var unit = Unit(direction);
        foreach (var collider in GetColliders(layer))
        {
            if (FindHitDistance(collider, origin, unit, distance, radius) is { } hitDistance)
                hits.Add(new RayHit(collider, hitDistance));
        }
        hits.Sort();
    }

    internal void Add(Collider collider)
    {
        collider.Slot = _colliders.Count;
        _colliders.Add(collider);
        InvalidateLayers();
        _tracker.Add(collider);
    }

    internal bool Remove(Collider collider)
    {
        var slot = collider.Slot;
        if (slot < 0 || slot >= _colliders.Count || _colliders[slot] != collider)
            return false;
        InvalidateLayers();
        _tracker.Remove(collider, _colliders.Count - 1);
        var last = _colliders[^1];
        _colliders[slot] = last;
        last.Slot = slot;
        _colliders.RemoveAt(_colliders.Count - 1);
        collider.Slot = -1;
        return true;
    }

    internal void Add(Volume volume) => _tracker.Add(volume);

    internal bool Remove(Volume volume) => _tracker.Remove(volume);

    /// <summary>Swept sphere test: returns the distance after which a moving sphere first touches a collider, or null if it does not.</summary>
    internal static float? FindHitDistance(Collider collider, Vector3 origin, Vector3 unit, float distance, float radius)
    {
        var offset = collider.WorldCentre - origin;
        var reach = radius + collider.Radius;
        var apart = offset.LengthSquared() - reach * reach;
        if (apart <= 0)
            return 0;
        var along = Vector3.Dot(offset, unit);
        var inside = along * along - apart;
        if (along <= 0 || inside < 0)
            return null;
        var hitDistance = along - MathF.Sqrt(inside);
        return hitDistance <= distance ? hitDistance : null;
    }

    private List<Collider> GetColliders(string layer)
    {
        if (ReferenceEquals(layer, _latestLayer) && AreLayersCurrent)
            return _latestColliders;
        if (layer.Length == 0)
            return _colliders;
        if (!_layers.TryGetValue(layer, out var colliders))
        {
            _layers.Add(layer, colliders = []);
            InvalidateLayers();
        }
        if (!AreLayersCurrent)
            UpdateLayers();
        (_latestLayer, _latestColliders) = (layer, colliders);
        return colliders;
    }

    private void InvalidateLayers() => _listedChanges = -1;

    private void UpdateLayers()
    {
        _listedChanges = _scene.LayerChanges;
        foreach (var colliders in _layers.Values)
            colliders.Clear();
        foreach (var collider in _colliders)
        {
            if (_layers.TryGetValue(collider.Object.Layer, out var colliders))
                colliders.Add(collider);
        }
    }

    private static Vector3 Unit(Vector3 direction) => direction == Vector3.Zero ? direction : Vector3.Normalize(direction);
}

/// <summary>Adds physics to <see cref="Scene"/>.</summary>
public static class PhysicsExtensions
{
    extension(Scene scene)
    {
        public PhysicsSpace Physics => scene.Service(static scene => new PhysicsSpace(scene));
    }
}
