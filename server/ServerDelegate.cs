using System.Net;
using Engine.Loop;
using Engine.Scenes;
using Logging;
using NQuenda;
using Qel;
using Taloran.Networking.Messages;
using Taloran.Server.Matchmaker;
using Taloran.Server.Quenda;
using Taloran.Server.Remote;
using Taloran.Server.Sessions;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Protos;
using Result = Taloran.Server.Model.Result;

namespace Taloran.Server;

/// <summary>Serves one battle after another until it is asked to stop.</summary>
/// <param name="gameData">The content for battles.</param>
/// <param name="defines">The server's settings.</param>
/// <param name="quenda">Receives battles and sends their results.</param>
/// <param name="statusForwarder">Reports whether the server is ready for a battle.</param>
/// <param name="createTransport">Creates the transport for connections with players. By default, this is UDP.</param>
public sealed class ServerDelegate(
    GameData gameData, Defines defines, QuendaServer quenda, IStatusForwarder statusForwarder, Func<ITransport>? createTransport = null) : Component
{
    private const string LogTag = "ServerDelegate";
    private const double MaxShutdownSeconds = 10;

    private static readonly Route MissMatch = Route.FromString("metagame.matchRemote.missMatch");

    private readonly RoomFactory _roomFactory = new(gameData);
    private readonly NetworkFactory _networkFactory = new(gameData.NetworkClockPrefab, createTransport);
    private readonly SessionManager _sessionManager = new(gameData.CardDataset, gameData.MapDataset, gameData.MatchDataset);
    private readonly ResultOutbox _outbox = new(quenda);
    private NetServer? _netServer;
    private bool _waiting;
    private bool _shouldTerminate;

    // Whether a firewall may be blocking the port. False once a remote player has joined, or after a warning.
    private bool _isPortUnverified = true;

    /// <summary>Stops the server after the current battle, once all results have been delivered.</summary>
    public void Terminate()
    {
        Logger.LogInfo(LogTag, "Terminate signal received.");
        _shouldTerminate = true;
    }

    protected override void OnCreated()
    {
        var remote = new GameRemote(_sessionManager);
        quenda.RegisterRemote<CreateMatchRequest, CreateMatchResponse>("gameRemote.createMatch", async request =>
        {
            await Host.SwitchToMainThread();
            // During the shutdown, a new battle would never start, and its players could not connect.
            if (_shouldTerminate)
                throw new InvalidOperationException("This server is shutting down.");
            return await remote.CreateMatch(request);
        });
        // Repeats reports that the account server may have missed before it joined.
        quenda.OnPeerAdded += () => Host.Post(() =>
        {
            _outbox.RetryNow();
            if (_waiting)
                statusForwarder.SendReady();
        });
    }

    protected override void OnStarted() => Loop().Detach();

    protected override void OnQuitting()
    {
        Logger.LogInfo(LogTag, "Terminating.");
        _shouldTerminate = true;
        _waiting = false;
        // Notifies players immediately instead of leaving them with a silent connection.
        _netServer?.Stop();
        statusForwarder.SendTerminated();
        if (_outbox.IsEmpty)
            return;
        // Delays the exit because results that have not been delivered only exist in this process.
        var deadline = Host.Time + MaxShutdownSeconds;
        Host.Application.DelayExitUntil(Host.Until(() => _outbox.IsEmpty || Host.Time >= deadline));
    }

    private async Task Loop()
    {
        while (!_shouldTerminate)
        {
            Logger.LogInfo(LogTag, "Updating match status to Ready.");
            statusForwarder.SendReady();
            Logger.LogInfo(LogTag, "Waiting for match request.");
            _waiting = true;
            await Host.Until(() => _sessionManager.Busy || _shouldTerminate);
            _waiting = false;
            if (_sessionManager.Busy)
                await Serve(await _sessionManager.Get());
        }
        await Host.Until(() => _outbox.IsEmpty);
        Host.Application.Quit();
    }

    private async Task Serve(Session session)
    {
        var server = _netServer = _networkFactory.CreateServer(defines.RoomPort);
        server.UnboundTimeout = defines.JoinTimeout / 1000f;
        server.TokenValidator = session.Expects;
        var room = _roomFactory.CreateRemoteRoom(server, defines.CheatsEnabled);
        room.Simulation.ActionQueue.OnCanceled += (order, _) =>
        {
            // A player who gives up before the battle has started counts as not having joined.
            if (order is GiveUpAction)
                session.Leave(order.Team);
        };
        session.OnTimeout += () =>
        {
            // If the server could not start, nobody could join.
            if (!server.Running)
                return;
            // Reports the missing players first. After the Timeout message, clients immediately search for another opponent.
            ReportNoShows(session).Detach();
            server.SendToAll(NetworkMessageType.Timeout);
        };
        session.OnStart += () => server.SendToAll(NetworkMessageType.Start, Describe(session));
        server.RegisterCustomHandler<JoinMessage>(NetworkMessageType.Join, (connection, message) =>
        {
            try
            {
                Admit(session, connection, message);
            }
            catch (Exception error)
            {
                var text = $"Player failed to join: {error.Message}";
                // Players can cause these exceptions on purpose. As errors, they could hide a real one, because the log only shows one a minute.
                if (error is UnauthorizedAccessException or InvalidOperationException)
                    Logger.LogWarn(LogTag, text);
                else
                    Logger.LogError(LogTag, text);
                connection.Send(NetworkMessageType.Error, new ErrorMessage());
                throw;
            }
        });
        if (server.Start())
        {
            await Play(session, server, room);
        }
        else
        {
            Logger.LogError(LogTag, $"Unable to start server on port {defines.RoomPort}.");
            session.Timeout();
        }
        // Lets players see the end of the battle before the connection closes.
        await Host.Delay(defines.ShutdownDelay);
        server.Stop();
        room.Shutdown();
    }

    private async Task Play(Session session, NetServer server, IRoom room)
    {
        Logger.LogInfo(LogTag, "Updating match status to Occupied.");
        statusForwarder.SendOccupied();
        Logger.LogInfo(LogTag, "Waiting for match to start.");
        if (!await session.Started(defines.JoinTimeout))
            return;
        Logger.LogInfo(LogTag, "Started session.");
        room.OnFinished += session.End;
        room.Start(session.Match);
        // Race condition: these players left just after the last one had joined.
        foreach (var player in session.Absent)
            room.Simulation.ActionQueue.Enqueue(room.ActionFactory.CreateGiveUpAction(0, 0, player.Team, default));
        var results = await session.Ended();
        Logger.LogInfo(LogTag, "Finished session.");
        try
        {
            ReportResults(server, [.. results], session);
        }
        catch (Exception error)
        {
            Logger.LogError(LogTag, $"Error reporting session results. {error}");
        }
    }

    private StartMessage Describe(Session session) => new() { SimulationVersion = BuildInfoData.Of(Host)?.BuildNumber, MatchId = session.Id };

    private void Admit(Session session, INetworkConnection connection, JoinMessage message)
    {
        if (session.State == Session.Phase.Ended)
            throw new InvalidOperationException("The battle is over.");
        var rejoins = session.State == Session.Phase.Started;
        var team = session.Join(message.MatchToken ?? "");
        connection.Bind(team);
        Logger.LogInfo(LogTag, $"Player of {team} joined.");
        _isPortUnverified &= IPAddress.IsLoopback(connection.Address);
        // The Start message was sent when the last player joined, so it did not reach this new connection.
        if (rejoins)
            connection.Send(NetworkMessageType.Start, Describe(session));
    }

    private void ReportResults(NetServer server, List<Result> results, Session session)
    {
        Logger.LogInfo(LogTag, "Reporting result.");
        foreach (var result in results)
        {
            var won = result.MatchResult == Shared.Protos.Result.Won ? result.MatchReward : new Shared.Protos.Reward();
            server.SendTo(result.Team, NetworkMessageType.End, new EndMessage
            {
                Score = result.Score,
                SoftCurrency = won.Soft,
                ChestArena = won.Chest?.Arena ?? -1,
                ChestType = won.Chest?.Type,
                Limited = won.Limited,
            });
        }
        _outbox.Deliver(Describe(results, session)).Detach();
    }

    private async Task ReportNoShows(Session session)
    {
        try
        {
            var report = new MissMatchRequest
            {
                MatchId = session.Id,
                Present = { session.Present.Select(static player => player.Id) },
                Absent = { session.Absent.Select(static player => player.Id) },
            };
            if ((await quenda.RPC<SimpleResponse>(MissMatch, report)).Code == ApiErrorCodes.Cancelled)
                return;
        }
        catch (Exception error)
        {
            // Not sent again: the report only affects which opponents the players get.
            Logger.LogWarn(LogTag, $"Could not report missing players to an account server: {error.Message}");
        }
        WarnOfClosedPort();
    }

    private void WarnOfClosedPort()
    {
        if (_isPortUnverified)
            Logger.LogWarn(LogTag, $"A player didn't join a battle. Is UDP port {defines.RoomPort} open? No other computer has reached it yet.");
        _isPortUnverified = false;
    }

    private EndMatchRequest Describe(List<Result> results, Session session) => new()
    {
        MatchId = session.Id,
        Map = session.Match.Map.Key,
        StartedAt = new DateTimeOffset(session.Match.StartedAt).ToUnixTimeSeconds(),
        Version = Host.Application.Version,
        Players =
        {
            results.Select(result =>
            {
                var profile = session.Match.GetPlayer(result.Team).Profile;
                return new EndMatchRequest.Types.Player
                {
                    Profile = new Shared.Protos.Profile
                    {
                        Id = result.Id,
                        Name = profile.Name,
                        Locale = profile.Locale,
                        Score = profile.Score,
                        Level = 1,
                        Deck = { profile.Deck.AsCards() },
                    },
                    Result = result.MatchResult,
                    Reward = result.MatchReward,
                    Quick = result.IsQuick,
                };
            }),
        },
    };
}
