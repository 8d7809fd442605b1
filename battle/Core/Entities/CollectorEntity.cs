using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities;

/// <summary>Gathers a resource of its terrain. Its level depends on its health, so damage slows it down.</summary>
public sealed class CollectorEntity : BuildingEntity, IResourceCollector, IUpgradable
{
    [SyncProperty] private readonly Property<float> _collectionTime = new(FloatInterpolator.Instance);
    [SyncProperty] private readonly TriggerProperty<int> _onCollect = new();

    public float CollectionTime { get => _collectionTime.Value; set => _collectionTime.Value = value; }

    public ITrigger<int> OnCollect => _onCollect;

    public CollectorData Data => (CollectorData)EntityData;

    /// <summary>The owner's card that was used to construct the collector.</summary>
    public CollectorCard Card { get; set; } = null!;

    public CollectorAttributes Attributes => Card.Attributes;

    public override int MaxHealth => Attributes.MaxHealth;

    public override float FieldOfView => Attributes.FieldOfView;

    public override int ConquestWeight => 2;

    public override bool AllowBypass => true;

    public int CurrentLevel => Math.Min(MaxLevel, (int)MathF.Ceiling((float)Health / LevelHealthStep));

    public int MaxLevel => Math.Max(1, Data.MaxLevel);

    public Resource UpgradeCost => Data.UpgradeCost;

    public bool CanUpgrade => Data.UpgradeEnabled;

    /// <summary>A factor for the time between two collections. The tutorial uses it to set the pace.</summary>
    public float CollectionDurationMultiplier { get; set; } = 1;

    public float CollectionLevelDurationMultiplier => (float)MaxLevel / CurrentLevel;

    public float CollectionDuration => CollectionDurationMultiplier * CollectionLevelDurationMultiplier * Data.CollectionDuration;

    public Resource CollectionResource => Data.CollectionResource;

    public int CollectionLimit => Data.CollectionLimit ?? int.MaxValue;

    private int LevelHealthStep => Math.Max(1, MaxHealth / MaxLevel);

    public void Upgrade() => this.RecoverDamage(LevelHealthStep);

    public override float Aggro(IAttacker attacker) => CombatUtils.CalculatePassiveAggro(attacker, this, Data.AggroWeight);

    public override void ResetState() => Health = Math.Clamp(Data.StartLevel, 1, MaxLevel) * LevelHealthStep;
}
