/*
 * Holds the state of one team's income cycle for one resource: elapsed time, cycle length,
 * resource and a trigger for collections. It has no logic of its own, so other code must advance
 * the time and set the values.
 */
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Entities.Mirrors;
using Taloran.Shared.Game.Entities.Serializers;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;

namespace Taloran.Shared.Game.Entities;

/// <summary>A team's regular income of a resource, without a building.</summary>
public sealed class ResourceGeneratorEntity : Entity, IResourceCollector
{
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _team = new();
    /// <summary>
    /// Unlike the duration, the elapsed time gets an interpolator because it changes continuously.
    /// </summary>
    [SyncProperty] private readonly Property<float> _collectionTime = new(FloatInterpolator.Instance);
    [SyncProperty] private readonly Property<float> _collectionDuration = new();
    [SyncProperty, NetworkSerializer(typeof(ResourceSerializer))] private readonly Property<Resource> _collectionResource = new();
    [SyncProperty] private readonly TriggerProperty<int> _onCollect = new();

    public Team Team { get => _team.Value; set => _team.Value = value; }

    public float CollectionTime { get => _collectionTime.Value; set => _collectionTime.Value = value; }

    public float CollectionDuration { get => _collectionDuration.Value; set => _collectionDuration.Value = value; }

    /// <summary>
    /// StateQueries.FindResourceGenerator matches this value's Type together with Team, so a lookup
    /// succeeds only once both are set.
    /// </summary>
    public Resource CollectionResource { get => _collectionResource.Value; set => _collectionResource.Value = value; }

    public ITrigger<int> OnCollect => _onCollect;

    /// <summary>
    /// The largest int, so the income has no practical cap.
    /// </summary>
    public int CollectionLimit => int.MaxValue;
}
