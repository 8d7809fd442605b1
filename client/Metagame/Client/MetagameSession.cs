using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Factory;

namespace Taloran.Client.Metagame.Client;

/// <summary>Everything between the screens and the servers, such as the connection and the caches. Each session is for one account.</summary>
public sealed class MetagameSession
{
    private readonly LoaderClient _loader;
    private readonly Action<string> _restart;

    /// <param name="client">Destroyed with the session.</param>
    /// <param name="restartCallback">Restarts the game. The argument is the reason.</param>
    public MetagameSession(MetagameClient client, ProfileFactory profileFactory, Action<string> restartCallback)
    {
        Client = client;
        Connection = new AccountConnection(client);
        Queue = new MetagameClientQueue(client, Connection);
        Caches = new CacheCollection(new Player(), Configs);
        Clients = new ClientFactory(client, Connection, Queue, Configs, Caches, profileFactory, restartCallback);
        // A missed battle changes the battle log, and may change the rankings and offers, so these are loaded again.
        Clients.BattleResultProcessor.MissedBattleAdded += Clients.AsyncRequester.Start;
        _loader = new LoaderClient(Clients, Queue, Caches, Configs, Connection);
        _restart = restartCallback;
        Connection.PhaseChanged += OnPhaseChanged;
    }

    public MetagameClient Client { get; }

    public AccountConnection Connection { get; }

    public MetagameClientQueue Queue { get; }

    public ConfigCollection Configs { get; } = new();

    public CacheCollection Caches { get; }

    public ClientFactory Clients { get; }

    /// <summary>
    /// Ends the session without raising events. Drops the requests in the queue without callbacks, but requests sent directly, such as the
    /// search for an opponent, report a failure.
    /// </summary>
    public void Destroy()
    {
        _loader.Cancel();
        Queue.Abort();
        Client.Destroy();
    }

    private void OnPhaseChanged(ConnectionPhase phase)
    {
        if (phase != ConnectionPhase.SigningIn)
            _loader.Cancel();
        else if (Player.SwitchAccount(Client.Server))
            _restart("OtherServers");
        else
            _loader.Load(Connection.CompleteLoad, Connection.FailLoad);
    }
}
