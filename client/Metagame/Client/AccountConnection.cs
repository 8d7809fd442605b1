namespace Taloran.Client.Metagame.Client;

/// <summary>How far the game has come with the servers that keep its player's account.</summary>
public enum ConnectionPhase
{
    Offline,

    /// <summary>A connection is being made, or will be in a moment.</summary>
    Connecting,

    /// <summary>There is a connection, over which all that the servers know is being loaded.</summary>
    SigningIn,

    /// <summary>The caches hold what the servers know, and follow it.</summary>
    Loaded,

    /// <summary>The servers are there and let nobody in; <see cref="AccountConnection.Obstacle"/> tells why.</summary>
    ShutOut,
}

/// <summary>What keeps a player out whom the servers could reach.</summary>
public enum ConnectionObstacle
{
    /// <summary>Something could not be loaded.</summary>
    Load,

    /// <summary>The servers want a newer game.</summary>
    Update,

    Maintenance,
}

/// <summary>
/// The state machine of the connection to the player's account. Whoever wants to know how things stand asks it, and
/// hears of each change once.
/// </summary>
public sealed class AccountConnection
{
    private readonly MetagameClient _client;

    public AccountConnection(MetagameClient client)
    {
        _client = client;
        client.Connected += SignIn;
        client.Reconnected += SignIn;
        client.Failed += () => SetPhase(ConnectionPhase.Offline);
        client.Disconnected += () => SetPhase(ConnectionPhase.Offline);
        client.UpdateRequired += () => ShutOut(ConnectionObstacle.Update);
        client.Maintenance += () => ShutOut(ConnectionObstacle.Maintenance);
    }

    /// <summary>Raised with the phase that has begun. Signing in may follow on itself, when the account has to be read anew.</summary>
    public event Action<ConnectionPhase>? PhaseChanged;

    public ConnectionPhase Phase { get; private set; }

    public bool IsLoaded => Phase == ConnectionPhase.Loaded;

    /// <summary>What has shut the player out, if anything has.</summary>
    public ConnectionObstacle Obstacle { get; private set; }

    /// <summary>Generation counter of all that is known here, raised whenever the player begins to sign in.</summary>
    public int Generation { get; private set; }

    public void Connect()
    {
        SetPhase(ConnectionPhase.Connecting);
        _client.Connect();
    }

    /// <summary>Connects again at once, if there is no connection.</summary>
    public void Reconnect()
    {
        if (Phase is ConnectionPhase.Offline or ConnectionPhase.ShutOut)
            SetPhase(ConnectionPhase.Connecting);
        _client.Reconnect();
    }

    /// <summary>Reconnects with exponential backoff.</summary>
    /// <param name="maxRetriesExceeded">Called instead when there were more attempts than allowed.</param>
    public void TryReconnect(int maxRetries, Action? maxRetriesExceeded = null)
    {
        var isRetrying = true;
        _client.TryReconnect(maxRetries, () => isRetrying = false);
        if (isRetrying)
            SetPhase(ConnectionPhase.Connecting);
        else
            maxRetriesExceeded?.Invoke();
    }

    /// <summary>Reads the account again after a change on the servers' side.</summary>
    public void Reload()
    {
        if (_client.IsConnected && Phase is ConnectionPhase.SigningIn or ConnectionPhase.Loaded)
            SignIn();
    }

    /// <summary>Notes that the caches have been filled.</summary>
    public void CompleteLoad() => SetPhase(ConnectionPhase.Loaded);

    /// <summary>Ends a connection over which nothing can be loaded.</summary>
    public void FailLoad()
    {
        // A lost connection reports itself in a moment.
        if (!_client.IsConnected)
            return;
        _client.Disconnect();
        ShutOut(ConnectionObstacle.Load);
    }

    private void SignIn()
    {
        Generation++;
        SetPhase(ConnectionPhase.SigningIn);
    }

    private void ShutOut(ConnectionObstacle obstacle)
    {
        Obstacle = obstacle;
        SetPhase(ConnectionPhase.ShutOut);
    }

    private void SetPhase(ConnectionPhase phase)
    {
        Phase = phase;
        PhaseChanged?.Invoke(phase);
    }
}
