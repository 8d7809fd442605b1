using Engine.Loop;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Util;

namespace Taloran.Sample.Game;

/// <summary>Brings a player to a battle that runs in another program, and looks for it until it is there.</summary>
public sealed class ClientSession
{
    private const int MillisecondsBetweenAttempts = 1000;

    private readonly INetworkClient _client;
    private readonly Preferences.Deck _deck;
    private readonly Team _team;

    public ClientSession(INetworkClient client, Preferences.Deck deck, Team team)
    {
        (_client, _deck, _team) = (client, deck, team);
        client.OnConnected += Register;
        client.OnDisconnected += TryAgain;
        client.RegisterCustomHandler<RegisterResponseMessage>(ExtendedMessages.RegisterResponse, BeReady);
    }

    /// <summary>Raised before the battle arrives, with the decks of both sides, the key of the map and the player's side.</summary>
    public event Action<Preferences.Deck, Preferences.Deck, string, Team>? OnReady;

    public bool Connected => _client.Connected;

    public void Start() => _client.Connect();

    public void Stop() => _client.Shutdown();

    private void Register() =>
        _client.Send(ExtendedMessages.RegisterRequest, new RegisterRequestMessage { SelectedDeck = _deck.ToString(), SelectedTeam = _team });

    private void TryAgain() => AsyncUtils.DelayAsyncActionMillis(_client.Connect, MillisecondsBetweenAttempts).Detach();

    private void BeReady(RegisterResponseMessage response)
    {
        // From here on the battle looks after the line.
        _client.OnConnected -= Register;
        _client.OnDisconnected -= TryAgain;
        OnReady?.Invoke(
            Preferences.Deck.Parse(response.HomeDeck ?? ""), Preferences.Deck.Parse(response.VisitorDeck ?? ""), response.Map ?? "", response.SimulationTeam);
    }
}
