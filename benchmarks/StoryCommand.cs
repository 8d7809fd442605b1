using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Describes a battle as it happens, either between two bots or between a bot and a scripted player.</summary>
internal static class StoryCommand
{
    public static void Run(string[] arguments)
    {
        var game = GameData.Load();
        using var battle = ArgumentReader.Read(arguments, reader =>
        {
            var seed = reader.ReadCount(1);
            return reader.Remaining > 1 ? StartScript(game, seed, reader) : BattlesCommand.CreateBattle(game, seed, reader.ReadMap(game));
        });
        var state = battle.State;
        void Tell(string line) => Console.WriteLine(FormattableString.Invariant($"{battle.Seconds,6:0.0}  {line}"));
        foreach (var terrain in state.Get<TerrainEntity>())
            terrain.OnConquer.Action += () => Tell($"{terrain.ControllingTeam} takes {terrain.NodeId}");
        foreach (var player in state.Get<PlayerEntity>())
        {
            player.OnTierUpgrade.Action += () => Tell($"{player.Team} reaches {player.Tier}");
            player.OnSendMessage.Action += message => Tell($"{player.Team} says: {message.Content()}");
        }
        state.OnAddedEntity += entity =>
        {
            if (entity is BuildingEntity building)
                Tell($"{building.Team} builds {building.Key} on {building.NodeId}");
        };
        state.OnRemovedEntity += entity =>
        {
            if (entity is BuildingEntity building && building.Dead())
                Tell($"{building.Team} loses {building.Key} on {building.NodeId}");
        };
        while (!battle.Finished)
        {
            battle.Host.Advance(Clock.TickSize);
            if (battle.Room.Simulation.Clock.Tick % 100 == 0)
            {
                Tell(string.Join("  |  ", new[] { Team.Home, Team.Visitor }.Select(team =>
                {
                    var player = state.FindPlayer(team)!;
                    var terrains = string.Join(" ", state.FindByTeam<TerrainEntity>(team).Select(t => $"{t.NodeId}:{t.Troops.Count}"));
                    var types = state.FindByTeam<TroopEntity>(team).CountBy(t => t.Key.Replace("TroopData", ""));
                    var troops = string.Join(" ", types.Select(c => $"{c.Value} {c.Key}"));
                    return $"{team} gold {player.Gold} castle {state.FindCastle(team)?.Health} holds {terrains} with {troops}";
                })));
            }
        }
        Tell($"{battle.Winner} wins{(battle.TimedOut ? " by terrains" : "")}");
    }

    private static ComputerBattle StartScript(GameData game, int seed, ArgumentReader reader)
    {
        var (script, level) = (reader.ReadName("plan", Script.All.Select(static script => script.Name))!, reader.ReadLevel()!.Value);
        return ScriptsCommand.CreateBattle(game, seed, reader.ReadMap(game), Script.Find(script), level);
    }
}
