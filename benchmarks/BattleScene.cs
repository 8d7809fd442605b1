using Engine;
using Engine.Content;
using Taloran.Client.App;
using Taloran.Client.Game;
using Taloran.Client.Game.Cameras;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Benchmarks;

/// <summary>A battle as the game shows it, in which hundreds of troops march and fight in the fog.</summary>
internal static class BattleScene
{
    // The number of troops of each kind on each of four terrains. Some of them die before the measurement.
    private const int TroopsPerKind = 11;
    private const double Seconds = 6;

    public static void Build(EngineHost host)
    {
        using var _ = host.Enter();
        host.Seed(1);
        var library = ContentLibrary.Load(
            ContentFolder.Path, ["battle", "client", "presentation", "screens"], typeof(AppDelegate).Assembly, typeof(GameData).Assembly);
        SceneAudio.Instance.Initialize(host.Instantiate(library.Template("Audio")).Get<AudioComponent>()!);
        var game = GameData.Of(library);
        var kind = game.MatchDataset.PracticeMatch;
        var keys = game.CardDataset.Where(static card => card.Selectable).Select(static card => new CardKey(card.Key, 1));
        var profile = new Profile("Computer", "", 0, new CardFactory(game.CardDataset).CreateDeck(1, keys));
        var match = new Match(
            kind, game.MapDataset.Find("three_roads"), DateTime.UnixEpoch,
            new Player(Team.Home, kind.Player, profile), new Player(Team.Visitor, kind.Player, profile));
        var room = new Room(game);
        var gameplay = new GameplayFactory(game, PresentationEntityBinder.Create).CreateLocalGameplay(room, match, null, Team.Home);
        gameplay.Load();
        gameplay.Start();
        // The baseline cannot draw light that changes across the whole image.
        host.FindByTag("Battlefield")!.GetBelow<Sunlight>()!.Enabled = false;

        var kinds = profile.Deck.BarrackCards.Select(static card => card.CardData.BarrackData.SpawnEntity).ToArray();
        var finder = new PathFinder(room.Simulation.State, match.Map.Graph);
        foreach (var (team, node) in new[] { (Team.Home, "n3"), (Team.Home, "n4"), (Team.Visitor, "n6"), (Team.Visitor, "n7") })
        {
            foreach (var troop in kinds)
                room.ActionFactory.CreateSpawnAction(0, 0, team, new SpawnActionData(troop.Key, node, TroopsPerKind)).Execute();
        }
        Run(host, 0.5);
        foreach (var team in new[] { Team.Home, Team.Visitor })
        {
            var troops = room.Simulation.State.FindByTeam<TroopEntity>(team).ToList();
            var path = finder.Find(team, troops.Centroid(), "n5", troops);
            var order = new MoveActionData([.. troops.Select(static troop => troop.Id)], [.. path.Select(static point => point.Identifier)]);
            room.ActionFactory.CreateMoveAction(0, 0, team, order).Execute();
        }
        Run(host, Seconds);
        Console.WriteLine($"{gameplay.State.Get<TroopEntity>().Count} troops");
    }

    private static void Run(EngineHost host, double seconds)
    {
        for (var time = 0.0; time < seconds; time += 1 / 60.0)
            host.Advance(1 / 60.0);
    }
}
