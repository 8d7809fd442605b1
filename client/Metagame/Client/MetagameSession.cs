using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Factory;

namespace Taloran.Client.Metagame.Client;

/// <summary>Everything between the screens and the servers, for as long as the game plays one account.</summary>
public sealed class MetagameSession
{
    private readonly LoaderClient _loader;
    private readonly Action<string> _restart;

    /// <param name="client">Belongs to the session from now on.</param>
    /// <param name="restartCallback">Starts the game anew, for a reason.</param>
    public MetagameSession(MetagameClient client, ProfileFactory profileFactory, Action<string> restartCallback)
    {
        Client = client;
        Line = new AccountLine(client);
        Queue = new MetagameClientQueue(client, Line);
        Caches = new CacheCollection(new Player(), Configs);
        Clients = new ClientFactory(client, Line, Queue, Configs, Caches, profileFactory, restartCallback);
        // What has changed with a battle that the player did not see to its end.
        Clients.BattleBook.Heard += Clients.AsyncRequester.Start;
        _loader = new LoaderClient(Clients, Queue, Caches, Configs, Line);
        _restart = restartCallback;
        Line.Changed += Follow;
    }

    public MetagameClient Client { get; }

    public AccountLine Line { get; }

    public MetagameClientQueue Queue { get; }

    public ConfigCollection Configs { get; } = new();

    public CacheCollection Caches { get; }

    public ClientFactory Clients { get; }

    /// <summary>Ends everything without a word.</summary>
    public void Destroy()
    {
        _loader.Abandon();
        Queue.Abort();
        Client.Destroy();
    }

    private void Follow(LinePhase phase)
    {
        if (phase != LinePhase.SigningIn)
            _loader.Abandon();
        else if (Player.Enter(Client.Server))
            _restart("OtherServers");
        else
            _loader.Load(Line.CompleteLoad, Line.GiveUp);
    }
}
