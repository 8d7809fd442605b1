using Qel;
using Taloran.Networking.Messages;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;

namespace Taloran.Sample.Game;

/// <summary>The lobby for a battle that runs in this program.</summary>
public sealed class ServerSession
{
    private readonly INetworkServer _server;
    private readonly MapData _map;
    private readonly CardDataset _cards;
    private readonly List<Player> _players = [];
    private Preferences.Deck _homeDeck = new();
    private Preferences.Deck _visitorDeck = new();
    private bool _isBattleOver;

    /// <param name="cards">The cards that decks can contain.</param>
    public ServerSession(INetworkServer server, IRoom room, MapData map, CardDataset cards)
    {
        (_server, _map, _cards) = (server, map, cards);
        server.OnStopped += room.Shutdown;
        room.OnFinished += _ => _isBattleOver = true;
        server.RegisterCustomHandler<RegisterRequestMessage>(ExtendedMessages.RegisterRequest, Register);
        server.RegisterCustomHandler<JoinMessage>(NetworkMessageType.Join, Join);
    }

    /// <summary>Raised once with the decks of both teams when the battle can start.</summary>
    public event Action<Preferences.Deck, Preferences.Deck>? OnReady;

    /// <summary>Whether the battle has started. Players can still join a team that has no player.</summary>
    public bool Ready { get; private set; }

    /// <summary>Starts waiting for players. Returns false if the port is in use.</summary>
    public bool Start() => _server.Start();

    public void Stop() => _server.Stop();

    /// <summary>Starts the battle without waiting for more players. A team without a player has an empty deck.</summary>
    public void DoReady()
    {
        if (Ready)
            return;
        Ready = true;
        (_homeDeck, _visitorDeck) = (FindDeck(Team.Home), FindDeck(Team.Visitor));
        foreach (var player in _players)
            SendResponse(player);
        OnReady?.Invoke(_homeDeck, _visitorDeck);
    }

    private void Register(INetworkConnection connection, RegisterRequestMessage message)
    {
        // If this battle is over, the client reconnects until the host has started the next one.
        if (_isBattleOver)
        {
            connection.Disconnect();
            return;
        }
        if (message.SelectedTeam is not (Team.Home or Team.Visitor) || Preferences.Deck.ParseUntrusted(message.SelectedDeck, _cards) is not { } deck)
        {
            connection.Send(NetworkMessageType.Error, new ErrorMessage());
            throw new FormatException("This team or deck does not exist.");
        }
        // Players cannot change teams during a battle.
        if (Ready && _players.Find(player => player.Connection == connection) is { } known)
        {
            SendResponse(known);
            return;
        }
        _players.RemoveAll(player => player.Connection == connection || !player.Connection.Connected);
        // Assigns the other team if the selected one is taken.
        var team = IsTaken(message.SelectedTeam) ? message.SelectedTeam.Opposite() : message.SelectedTeam;
        if (IsTaken(team))
        {
            connection.Disconnect();
            return;
        }
        if (_players.Find(player => player.Team == team) is { } lost)
        {
            _players.Remove(lost);
            lost.Connection.Disconnect();
        }
        connection.DisableTimeout();
        var player = new Player(connection, team, deck);
        _players.Add(player);
        // If the battle has already started, the team keeps the deck that it started with.
        if (Ready)
            SendResponse(player);
        else if (_players.Count == Teams.Max)
            DoReady();
    }

    private void Join(INetworkConnection connection, JoinMessage message)
    {
        if (_players.Find(player => player.Connection == connection) is not { } player)
        {
            connection.Disconnect();
            return;
        }
        connection.Bind(player.Team);
        connection.Send(NetworkMessageType.Start, new StartMessage { SimulationVersion = BuildInfo.BuildNumber });
    }

    private bool IsTaken(Team team) => _players.Exists(player => player.Team == team && !player.Connection.Silent);

    private void SendResponse(Player player) => player.Connection.Send(ExtendedMessages.RegisterResponse, new RegisterResponseMessage
    {
        HomeDeck = _homeDeck.ToString(),
        VisitorDeck = _visitorDeck.ToString(),
        Map = _map.Key,
        SimulationTeam = player.Team,
    });

    private Preferences.Deck FindDeck(Team team) => _players.Find(player => player.Team == team)?.Deck ?? new Preferences.Deck();

    private sealed record Player(INetworkConnection Connection, Team Team, Preferences.Deck Deck);
}
