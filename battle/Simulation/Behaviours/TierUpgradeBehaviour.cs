using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Researches a team's next tier after it has been paid for.</summary>
public sealed class TierUpgradeBehaviour : SimulationBehaviour
{
    private IHasTier _owner = null!;

    /// <summary>Starts researching the next tier. Does nothing if research is already under way.</summary>
    public void RequestUpgrade()
    {
        if (_owner.UpgradingTier())
            return;
        _owner.RequestedTier = _owner.NextTier();
        _owner.OnTierUpgradeStart.Trigger();
    }

    protected override void OnCreated() => _owner = Require<IHasTier>();

    protected override void Simulate(float step)
    {
        if (!_owner.UpgradingTier())
            return;
        var time = _owner.TierUpgradeTime + step;
        if (time >= _owner.TierUpgradeDuration)
        {
            Upgrade();
            time = 0;
        }
        _owner.TierUpgradeTime = time;
    }

    private void Upgrade()
    {
        _owner.Tier = _owner.RequestedTier;
        _owner.OnTierUpgrade.Trigger();
    }
}
