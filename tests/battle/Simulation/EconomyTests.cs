using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Battle.Tests.Simulation;

public sealed class EconomyTests : IDisposable
{
    private readonly TestBattle _battle = TestBattle.On("twin_fords");

    public void Dispose() => _battle.Dispose();

    [Fact]
    public void Upgraded_collector_pays_twice_as_fast_but_drops_a_level_when_damaged()
    {
        var camp = Assert.IsType<CollectorEntity>(_battle.Build(Team.Home, "miningcamp", "n2"));
        var first = MeasurePayment();

        var validation = default(LevelUpgradeValidation);
        _battle.Player(Team.Home).AddResource(camp.UpgradeCost);
        _battle.Orders(Team.Home).Schedule(new LevelUpgradeActionData(camp.Id), ref validation);
        Assert.Equal(first / 2, MeasurePayment(), 0.2f);

        camp.ScheduleDamage(camp.MaxHealth / camp.MaxLevel);
        _battle.Tick();
        Assert.Equal(1, camp.CurrentLevel);

        float MeasurePayment()
        {
            var paid = 0;
            camp.OnCollect.Action += amount => paid += amount;
            _battle.RunUntil(_ => paid > 0, within: 30);
            paid = 0;
            return _battle.RunUntil(_ => paid > 0, within: 30);
        }
    }

    [Fact]
    public void Tier_upgrade_costs_gold_and_takes_time_before_unlocking_cards()
    {
        var player = _battle.Player(Team.Home);
        var validation = default(TierUpgradeValidation);
        _battle.Orders(Team.Home).Schedule(new TierUpgradeActionData(), ref validation);
        _battle.Tick();
        Assert.Equal((Tier.Tier1, Tier.Tier2, 50), (player.Tier, player.RequestedTier, player.Gold));

        Assert.Null(_battle.Orders(Team.Home).Schedule(new TierUpgradeActionData(), ref validation));
        Assert.Equal(TierUpgradeValidation.Reason.AlreadyInProgress, validation.Result);

        Assert.Equal(5, _battle.RunUntil(_ => player.Tier == Tier.Tier2, within: 7), 0.2f);
        Assert.Equal(80, player.Gold);
        _battle.Build(Team.Home, "catapult", "n1");
    }

    [Fact]
    public void Barracks_disappear_after_training_their_troops()
    {
        var barrack = _battle.Build(Team.Home, "swordsman", "n1");

        Assert.Equal(7, _battle.RunUntil(b => b.State.GetOne<TroopEntity>() != null, within: 8), 0.2f);

        Assert.Equal(4, _battle.Terrain("n1").Troops.Count);
        Assert.DoesNotContain(barrack, _battle.Tick().State);
    }
}
