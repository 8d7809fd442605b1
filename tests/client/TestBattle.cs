/*
 * Sets up a running battle in the game, with the Home team on the player's side, for tests that
 * need its screen and its simulation. Without a network the game runs the simulation itself; with
 * one, a second host runs the room and the game joins it as a client. Both hosts then advance on
 * the game's frames. The constructor returns only once the battle is running and its introduction
 * has had time to end.
 */
using System.Numerics;
using Engine;
using Engine.Graphics;
using Taloran.Benchmarks.Battles;
using Taloran.Client.Game;
using Taloran.Client.Views.Core;
using Taloran.Networking.Messages;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Client.Tests;

/// <summary>A battle in the running game, against an opponent who does nothing.</summary>
public sealed class TestBattle : IDisposable
{
    private const int Port = 7788;

    /// <summary>
    /// Null when the battle runs in the game itself.
    /// </summary>
    private readonly EngineHost? _server;

    /// <param name="network">The network to the battle server, or null if the battle runs in the game itself.</param>
    public TestBattle(MemoryNetwork? network = null)
    {
        Game.EnterHome(TestAccount.CreateRich);
        var battles = BattleFactories.Create(TestGame.Library);
        var profile = battles.Profiles.CreatePlayer("Rowan", "NL", 0, 1, [new("swordsman", 1), new("archer", 1), new("catapult", 1), new("watchtower", 1)]);
        // The same profile plays both sides, so both have the same four cards.
        var match = battles.Matches.CreateMulti("three_roads", profile, profile);
        if (network == null)
        {
            var local = battles.Gameplays.CreateLocalGameplay(match, null, Team.Home);
            (Gameplay, Simulation) = (local, local.Simulation);
        }
        else
        {
            _server = HostedBattle.CreateHost(Clock.TickSize, Game.Errors);
            using (_server.Enter())
                Simulation = StartRoom(new NetServer(network.CreateTransport(), Port, battles.Data.NetworkClockPrefab), match);
            // Moves the server by the game's own frame time. This has to be subscribed before the
            // wait below, because otherwise the server would stand still and the battle could not
            // start.
            Game.Host.ReadingInput += () => _server.Advance(Game.Host.FrameTime);
            var client = new NetClient(network.CreateTransport(), "localhost", Port, battles.Data.NetworkClockPrefab, PresentationWorld.Find);
            Gameplay = battles.Gameplays.CreateRemoteGameplay(client, "", match, Team.Home);
        }
        Game.Wireframe.PresentGameplay(Gameplay);
        Game.RunUntil(() => Gameplay.Status == GameplayStatus.Running, within: 10);
        // Waits for the end of the introduction.
        Game.Run(3);
    }

    public TestGame Game { get; } = new();

    public IGameplay Gameplay { get; }

    /// <summary>The battle's simulation. If there is a network, it runs on the battle server.</summary>
    public SimulationWorld Simulation { get; }

    /// <summary>Returns the position of a terrain on the screen.</summary>
    public Vector2 GetScreenPosition(string node) => Game.Host.FindByTag("MainCamera")!.Get<Camera>()!.ToScreen(Gameplay.Finder.Get(node).Terrain!.Position);

    /// <summary>
    /// The game goes first, since its frames advance the server.
    /// </summary>
    public void Dispose()
    {
        Game.Dispose();
        _server?.Dispose();
    }

    private static SimulationWorld StartRoom(NetServer server, Match match)
    {
        var room = new RoomFactory(GameData.Of(TestGame.Library)).CreateRemoteRoom(server, enableCheats: false);
        // The room starts the match only when a client joins: the connection is bound to Home, the
        // match starts, and then the client is told. The handler is registered before the server
        // starts, so that no join can arrive without it.
        server.RegisterCustomHandler<JoinMessage>(NetworkMessageType.Join, (connection, _) =>
        {
            connection.Bind(Team.Home);
            room.Start(match);
            connection.Send(NetworkMessageType.Start, new StartMessage { SimulationVersion = "1", MatchId = "battle" });
        });
        server.Start();
        // The simulation already exists here, although its match has yet to start.
        return room.Simulation;
    }
}
