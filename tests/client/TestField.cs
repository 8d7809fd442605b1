using Engine.Audio;
using Engine.Content;
using Taloran.Client.Game;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Client.Tests;

/// <summary>A battle as the Home player sees it, but without the buttons. Either bots or the test control both teams.</summary>
public sealed class TestField : TestWindow, IAudioOutput
{
    private readonly Room _room;
    private readonly PathFinder _finder;
    private readonly ActionValidator _validator;

    public TestField(string map = "three_roads", bool bots = false, bool fog = true, GameData? game = null)
    {
        game ??= Game;
        Host.Sounds.Output = this;
        SceneAudio.Instance.Initialize(Host.Instantiate(TestGame.Library.Template("Audio")).Get<AudioComponent>()!);
        var kind = game.MatchDataset.PracticeMatch;
        var keys = game.CardDataset.Where(static card => card.Selectable).Select(static card => new CardKey(card.Key, 1));
        var cards = new CardFactory(game.CardDataset).CreateDeck(1, keys);
        var profile = new BotProfile("Computer", "", 0, cards, BotProfile.DifficultyLevel.VeryHard);
        var data = bots ? kind.Bot : kind.Player;
        var match = new Match(
            kind, game.MapDataset.Find(map), DateTime.UnixEpoch, new Player(Team.Home, data, profile), new Player(Team.Visitor, data, profile));
        _room = new Room(game);
        Gameplay = new GameplayFactory(game, PresentationEntityBinder.Create).CreateLocalGameplay(_room, match, null, Team.Home);
        Gameplay.Presentation.FogOfWar = fog;
        Gameplay.Load();
        Gameplay.Start();
        _finder = new PathFinder(Simulation, match.Map.Graph);
        _validator = new ActionValidator(game.EntityDataset, Simulation, _finder, match.Rules);
        // Waits because the player sees the battle a few ticks late.
        Run(0.5);
    }

    public static GameData Game => GameData.Of(TestGame.Library);

    public LocalGameplay Gameplay { get; }

    /// <summary>The displayed entities.</summary>
    public State State => Gameplay.State;

    /// <summary>The entities in the simulation, which is a few ticks ahead of <see cref="State"/>.</summary>
    public State Simulation => _room.Simulation.State;

    /// <summary>The names of all sounds that were played, without the numbers of their variants.</summary>
    public HashSet<string> PlayedSounds { get; } = [];

    /// <summary>Places troops on a terrain.</summary>
    public TestField Spawn(Team team, string troop, string node, int count)
    {
        var validation = default(SpawnValidation);
        CreateScheduler(team).Schedule(new SpawnActionData(troop + "TroopData", node, count), ref validation);
        Assert.Null(validation.Result);
        return this;
    }

    /// <summary>Sends all troops of a team to a terrain.</summary>
    public void March(Team team, string node)
    {
        var troops = Simulation.FindByTeam<TroopEntity>(team).ToList();
        var validation = default(MovementValidation);
        var path = _finder.Find(team, troops.Centroid(), node, troops);
        var order = new MoveActionData([.. troops.Select(static troop => troop.Id)], [.. path.Select(static waypoint => waypoint.Identifier)]);
        CreateScheduler(team).Schedule(order, ref validation);
        Assert.Null(validation.Result);
    }

    /// <summary>Gives a team everything that a building requires, then orders its construction.</summary>
    public void Build(Team team, string building, string node)
    {
        var data = (BuildingData)Game.EntityDataset.Find(building + "Data")!;
        var player = Simulation.FindPlayer(team)!;
        player.Tier = Tier.Tier3;
        player.AddResource(data.Cost);
        var validation = default(BuildValidation);
        CreateScheduler(team).Schedule(new BuildActionData(data.Key, node), ref validation);
        Assert.Null(validation.Result);
    }

    void IAudioOutput.PlayOnce(string file, float volume) => PlayedSounds.Add(System.IO.Path.GetFileNameWithoutExtension(file).TrimEnd([.. "-123456789"]));

    IVoice IAudioOutput.Play(string file, float volume, bool loops, float from) =>
        throw new NotSupportedException("A battle without screens has no music.");

    private LocalActionScheduler CreateScheduler(Team team) =>
        new(_room.Simulation.Clock, team, team, _room.Simulation.ActionQueue, _room.ActionFactory, _validator);
}
