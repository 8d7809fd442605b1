using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Sample.Tests;

/// <summary>Plays a battle as a person would: looks at the battlefield, taps and drags.</summary>
public sealed class Commander(TestSandbox game)
{
    private const int ArmySize = 10;

    // Seconds to wait after an order, until the battlefield shows its effect.
    private const double Pause = 0.6;

    private static readonly string[] Cards = ["miningcamp", "swordsman", "miningcamp", "archer"];

    private int _built;

    /// <summary>
    /// Sends the waiting troops to the nearest terrain that is not the player's. If that fails, tries to build something.
    /// </summary>
    public void Act()
    {
        if (!TryMarch())
            TryBuild();
        game.Run(Pause);
    }

    private void TryBuild()
    {
        var gold = game.State.FindPlayer(Team.Home)!.Gold;
        var own = game.State.Find<TerrainEntity>(static terrain => terrain.ControllingTeam == Team.Home && !terrain.HasUsedAllSlots()).ToList();
        var mines = own.Where(static terrain => terrain.HasResource(ResourceType.Gold) && !terrain.FindBuildings<CollectorEntity>().Any()).ToList();
        if (Cards[_built % Cards.Length] == "miningcamp" && mines.Count == 0)
            _built++;
        var card = Cards[_built % Cards.Length];
        if (gold < 60 || own.Count == 0)
            return;
        game.Build(card == "miningcamp" ? mines[0] : own.MaxBy(static terrain => terrain.Position.Z)!, card);
        _built++;
    }

    private bool TryMarch()
    {
        var waiting = game.State.Find<TroopEntity>(static troop => troop.Team == Team.Home && troop.TroopStatus == TroopStatus.Idle).ToList();
        if (waiting.Count < ArmySize)
            return false;
        var front = waiting.MaxBy(static troop => troop.Position.Z)!.Position;
        var target = Nearest(front, static terrain => terrain.ControllingTeam != Team.Home);
        if (target == null)
            return false;
        foreach (var group in waiting.GroupBy(troop => Nearest(troop.Position, static _ => true)))
            game.DragOnField(group.First().Position, target.Position);
        return true;
    }

    private TerrainEntity? Nearest(Vector3 position, Func<TerrainEntity, bool> condition) =>
        game.State.Find(condition).MinBy(terrain => Vector3.Distance(terrain.Position, position));
}
