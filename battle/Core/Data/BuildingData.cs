using System.Numerics;
using Engine.Content;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

public abstract class BuildingData : EntityData
{
    /// <summary>Placement preview, shown while the order is on its way; null where nothing is shown, as on a server.</summary>
    public Template? Blueprint { get; internal set; }

    [Authored]
    public Resource Cost { get; init; }

    /// <summary>How many buildings of this kind one terrain holds.</summary>
    [AuthoredRange(1, int.MaxValue)]
    public int Limit { get; init; } = 4;

    /// <summary>The fixed place within its terrain; without one the building takes a free slot.</summary>
    public virtual Vector3? StaticOffset => null;

    public bool HasStaticOffset => StaticOffset.HasValue;

    /// <summary>The tier a side must have reached to build it.</summary>
    public abstract Tier RequiredTier { get; }

    public abstract Feature[] Features { get; }

    /// <summary>The traits that it is good against.</summary>
    public abstract Feature[] CounterFeatures { get; }
}
