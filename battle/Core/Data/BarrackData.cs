using Engine.Content;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

public sealed class BarrackData : BuildingData
{
    /// <summary>How long the production of a batch of troops takes, in seconds.</summary>
    [Authored, AuthoredRange(0.1, 1000)]
    public float SpawnDuration { get; init; } = 1;

    /// <summary>A factor for <see cref="SpawnDuration"/>.</summary>
    [AuthoredRange(0, 1000)]
    public float FirstSpawnMultiplier { get; init; } = 1;

    public TroopData SpawnEntity { get; init; } = null!;

    /// <summary>The number of troops in a batch.</summary>
    [Authored, AuthoredRange(1, 100)]
    public int SpawnAmount { get; init; }

    [Authored]
    public BarrackAttributes BaseAttributes { get; init; } = new();

    /// <summary>How attractive the building is to troops on their way to it. Each point makes up for one unit of distance.</summary>
    public float AggroWeight { get; init; }

    public override Tier RequiredTier => SpawnEntity.Tier;

    public override Feature[] Features => SpawnEntity.Features;

    public override Feature[] CounterFeatures => SpawnEntity.CounterFeatures;

    protected override string? GetDefaultReference(string key) =>
        key == "spawnEntity"
            ? Name.Replace(nameof(BarrackData), nameof(TroopData))
            : base.GetDefaultReference(key);

    protected override bool IsValidPrefab(Template template) => template.Has<BarrackEntity>();
}

public sealed record BarrackAttributes
{
    [Authored, AuthoredRange(1, int.MaxValue)]
    public int MaxHealth { get; init; }

    [Authored, AuthoredRange(0, 100)]
    public float FieldOfView { get; init; }

    /// <summary>Returns the attributes of a card that is stronger by the given factor.</summary>
    public BarrackAttributes Multiply(float factor) => this with { MaxHealth = MaxHealth.Scale(factor) };
}
