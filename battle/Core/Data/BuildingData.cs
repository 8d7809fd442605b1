using System.Numerics;
using Engine.Content;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

public abstract class BuildingData : EntityData
{
    /// <summary>The preview that is shown while the build order is on its way. Null if there is none, for example on a server.</summary>
    public Template? Blueprint { get; internal set; }

    [Authored]
    public Resource Cost { get; init; }

    /// <summary>The maximum number of these buildings on one terrain. If they have a fixed offset, there can only be one.</summary>
    [AuthoredRange(1, int.MaxValue)]
    public int Limit { get; init; } = 4;

    /// <summary>The building's fixed offset within its terrain. If there is none, the building is placed in a free slot.</summary>
    public virtual Vector3? StaticOffset => null;

    public bool HasStaticOffset => StaticOffset.HasValue;

    /// <summary>The tier that a team needs to construct the building.</summary>
    public abstract Tier RequiredTier { get; }

    public abstract Feature[] Features { get; }

    /// <summary>The traits that the building is effective against.</summary>
    public abstract Feature[] CounterFeatures { get; }
}
