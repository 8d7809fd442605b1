using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Factory;

namespace Taloran.Client.Metagame.Client;

/// <summary>Everything between the screens and the servers, for as long as the game plays one account.</summary>
public sealed class MetagameSession
{
    private readonly LoaderClient _loader;

    /// <param name="client">Belongs to the session from now on.</param>
    /// <param name="restartCallback">Starts the game anew, for a reason.</param>
    public MetagameSession(MetagameClient client, ProfileFactory profileFactory, Action<string> restartCallback)
    {
        Client = client;
        Queue = new MetagameClientQueue(client);
        Caches = new CacheCollection(new Player(), Configs);
        Clients = new ClientFactory(client, Queue, Configs, Caches, profileFactory, restartCallback);
        _loader = new LoaderClient(Clients, Caches, Configs, client.ForceDisconnect);
        client.Connected += Load;
        client.Reconnected += Load;
        client.Failed += Lose;
        client.Disconnected += Lose;
        client.UpdateRequired += Stop;
        client.Maintenance += Stop;
    }

    /// <summary>Raised whenever the caches have been filled with what the servers know.</summary>
    public event Action? Loaded;

    /// <summary>Raised when there is a connection and still nothing can be loaded; the connection has ended then.</summary>
    public event Action? FailedToLoad;

    /// <summary>Raised when there is no connection any more, or none came about.</summary>
    public event Action? Lost;

    public MetagameClient Client { get; }

    public MetagameClientQueue Queue { get; }

    public ConfigCollection Configs { get; } = new();

    public CacheCollection Caches { get; }

    public ClientFactory Clients { get; }

    /// <summary>Whether the caches hold what the servers know, and follow it.</summary>
    public bool IsLoaded { get; private set; }

    /// <summary>Ends everything without a word.</summary>
    public void Destroy()
    {
        _loader.Abandon();
        Queue.Abort();
        Client.Destroy();
    }

    private void Load()
    {
        // What waits since the last connection would come before the player is let in, and be refused for good.
        Queue.Abort();
        Queue.IsSigningIn = true;
        _loader.Load(
            () =>
            {
                Queue.IsSigningIn = false;
                IsLoaded = true;
                Loaded?.Invoke();
            },
            () =>
            {
                // When the connection was lost, that is told in a moment.
                if (!Client.IsConnected)
                    return;
                Client.Disconnect();
                FailedToLoad?.Invoke();
            });
    }

    private void Lose()
    {
        Stop();
        Lost?.Invoke();
    }

    private void Stop()
    {
        _loader.Abandon();
        IsLoaded = false;
    }
}
