using Engine;
using Engine.Loop;
using Logging;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Benchmarks.Battles;

/// <summary>
/// A battle between two computer players in a separate host. It does not depend on real time, and the same seed always leads to
/// the same battle.
/// </summary>
internal sealed class ComputerBattle : IDisposable
{
    private readonly HostScope _hostScope;

    public ComputerBattle(GameData game, string map, int seed, ComputerPlayer home, ComputerPlayer visitor, float stepLength = Clock.TickSize)
    {
        Host = new EngineHost(new HostSettings { StepLength = stepLength, Log = new Log(null) { MinKind = LogKind.Warning } });
        Host.Seed(seed);
        Host.Log.Received += entry => Error ??= entry.Error;
        _hostScope = Host.Enter();
        var data = game.MatchDataset.PracticeMatch;
        Room = new Room(game);
        Room.OnFinished += winner => (Finished, Winner) = (true, winner);
        var match = new Match(
            data, game.MapDataset.Find(map), DateTime.UnixEpoch,
            new Player(Team.Home, home.Script == null ? data.Bot : data.Player, home.CreateProfile(game)),
            new Player(Team.Visitor, visitor.Script == null ? data.Bot : data.Player, visitor.CreateProfile(game)));
        Room.Start(match);
        AddScript(game, match, Team.Home, home.Script);
        AddScript(game, match, Team.Visitor, visitor.Script);
    }

    public EngineHost Host { get; }

    public Room Room { get; }

    public State State => Room.Simulation.State;

    public float Seconds => Room.Simulation.Clock.CurrentTime;

    public bool Finished { get; private set; }

    /// <summary>The winner, or none if the battle is a draw.</summary>
    public Team Winner { get; private set; }

    public bool TimedOut => State.FindReferee()!.TimedOut;

    /// <summary>The first error in the battle, or null if there was none.</summary>
    public Exception? Error { get; private set; }

    public ComputerBattle Play()
    {
        while (!Finished)
            Host.Advance(Clock.TickSize);
        return this;
    }

    public void Dispose()
    {
        _hostScope.Dispose();
        Host.Dispose();
    }

    private void AddScript(GameData game, Match match, Team team, Script? script)
    {
        if (script == null)
            return;
        var player = new ScriptedPlayer(script);
        var finder = new PathFinder(State, match.Map.Graph);
        player.Bind(Room.ActionFactory, new ActionValidator(game.EntityDataset, State, finder, match.Rules), finder);
        State.FindPlayer(team)!.Object.Add(player);
    }
}

/// <summary>A bot with the given difficulty or, if there is a script, a player who follows it.</summary>
internal sealed record ComputerPlayer(BotProfile.DifficultyLevel Level, int Deck, Script? Script = null)
{
    /// <summary>The displayed level of all cards. It is the highest one, which is the same for all rarities.</summary>
    private const int CardLevel = 13;

    private static readonly string[][] Decks =
    [
        ["swordsman", "archer", "spearman", "shieldbearer", "catapult", "watchtower"],
        ["swordsman", "archer", "outrider", "trebuchet", "sapper", "ballista"],
        ["spearman", "archer", "outrider", "shieldbearer", "champion", "watchtower"],
    ];

    /// <summary>Uses the profile of an existing bot.</summary>
    public ComputerPlayer(BotProfile profile) : this(profile.Level, 0) => Profile = profile;

    public static int DeckCount => Decks.Length;

    /// <summary>The keys of the player's cards. By default, these are the cards of the deck with the index <see cref="Deck"/>.</summary>
    public IReadOnlyList<string> Cards { get; init; } = Decks[Deck];

    private BotProfile? Profile { get; }

    public BotProfile CreateProfile(GameData game)
    {
        var cards = Cards.Select(key => new CardKey(key, game.CardDataset.Find(key)!.CardRarity.CollectionLevel(CardLevel)));
        return Profile ?? new("Computer", "", 0, new CardFactory(game.CardDataset).CreateDeck(CardLevel, cards), Level);
    }
}
