using Engine.Loop;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Util;

namespace Taloran.Sample.Game;

/// <summary>Joins a battle over the network. Retries if there is no connection.</summary>
public sealed class ClientSession
{
    private const int RetryDelayMilliseconds = 1000;

    private readonly INetworkClient _client;
    private readonly Preferences.Deck _deck;
    private readonly Team _team;
    private readonly GameData _game;

    public ClientSession(INetworkClient client, Preferences.Deck deck, Team team, GameData game)
    {
        (_client, _deck, _team, _game) = (client, deck.Sanitise(game.CardDataset), team, game);
        client.OnConnected += Register;
        client.OnDisconnected += Retry;
        client.OnError += GiveUp;
        client.RegisterCustomHandler<RegisterResponseMessage>(ExtendedMessages.RegisterResponse, HandleResponse);
    }

    /// <summary>
    /// Raised when the player can join the battle, with the decks of both teams, the key of the map and the player's team.
    /// </summary>
    public event Action<Preferences.Deck, Preferences.Deck, string, Team>? OnReady;

    /// <summary>Raised when the client or the host does not know the other's cards or map.</summary>
    public event Action? OnRejected;

    public bool Connected => _client.Connected;

    public void Start() => _client.Connect();

    public void Stop() => _client.Shutdown();

    private void Register() =>
        _client.Send(ExtendedMessages.RegisterRequest, new RegisterRequestMessage { SelectedDeck = _deck.ToString(), SelectedTeam = _team });

    private void Retry() => AsyncUtils.DelayAsyncActionMillis(Start, RetryDelayMilliseconds).Detach();

    private void HandleResponse(RegisterResponseMessage response)
    {
        if (response.SimulationTeam is not (Team.Home or Team.Visitor)
            || response.Map is not { } map || !_game.MapDataset.Map.ContainsKey(map)
            || Preferences.Deck.ParseUntrusted(response.HomeDeck, _game.CardDataset) is not { } home
            || Preferences.Deck.ParseUntrusted(response.VisitorDeck, _game.CardDataset) is not { } visitor)
        {
            GiveUp();
            return;
        }
        Unsubscribe();
        OnReady?.Invoke(home, visitor, map, response.SimulationTeam);
    }

    private void GiveUp()
    {
        Unsubscribe();
        _client.Disconnect();
        OnRejected?.Invoke();
    }

    /// <summary>
    /// Stops handling the connection's events. Either the battle handles them from now on, or the player cannot join.
    /// </summary>
    private void Unsubscribe()
    {
        _client.OnConnected -= Register;
        _client.OnDisconnected -= Retry;
        _client.OnError -= GiveUp;
        _client.UnregisterCustomHandler(ExtendedMessages.RegisterResponse);
    }
}
