namespace Taloran.Client.Metagame.Client;

/// <summary>The state of the player's connection to the servers.</summary>
public enum ConnectionPhase
{
    Offline,

    /// <summary>A connection is being opened, or will be in a moment.</summary>
    Connecting,

    /// <summary>There is a connection, and the account is being loaded.</summary>
    SigningIn,

    /// <summary>The caches contain the account and are kept up to date.</summary>
    Loaded,

    /// <summary>The servers can be reached, but the player cannot play on them. <see cref="AccountConnection.Obstacle"/> is the reason.</summary>
    ShutOut,
}

/// <summary>The reason why a player is shut out.</summary>
public enum ConnectionObstacle
{
    /// <summary>The account or its configuration could not be loaded.</summary>
    Load,

    /// <summary>The servers require a newer version of the game.</summary>
    Update,

    Maintenance,
}

/// <summary>Tracks the state of the player's connection to the servers.</summary>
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

    /// <summary>
    /// Raised with the new phase. The phase can be <see cref="ConnectionPhase.SigningIn"/> twice in a row if the account has to be
    /// loaded again.
    /// </summary>
    public event Action<ConnectionPhase>? PhaseChanged;

    public ConnectionPhase Phase { get; private set; }

    public bool IsLoaded => Phase == ConnectionPhase.Loaded;

    /// <summary>The reason why the player was last shut out. Only valid in <see cref="ConnectionPhase.ShutOut"/>.</summary>
    public ConnectionObstacle Obstacle { get; private set; }

    /// <summary>The number of sign-ins so far, including one in progress. Each of them loads the account.</summary>
    public int Generation { get; private set; }

    public void Connect()
    {
        SetPhase(ConnectionPhase.Connecting);
        _client.Connect();
    }

    /// <summary>Reconnects immediately if there is no connection.</summary>
    public void Reconnect()
    {
        if (Phase is ConnectionPhase.Offline or ConnectionPhase.ShutOut)
            SetPhase(ConnectionPhase.Connecting);
        _client.Reconnect();
    }

    /// <summary>Reconnects with exponential backoff.</summary>
    /// <param name="maxRetriesExceeded">Called instead if there were too many attempts.</param>
    public void TryReconnect(int maxRetries, Action? maxRetriesExceeded = null)
    {
        var isRetrying = true;
        _client.TryReconnect(maxRetries, () => isRetrying = false);
        if (isRetrying)
            SetPhase(ConnectionPhase.Connecting);
        else
            maxRetriesExceeded?.Invoke();
    }

    /// <summary>Loads the account again after a change on the servers.</summary>
    public void Reload()
    {
        if (_client.IsConnected && Phase is ConnectionPhase.SigningIn or ConnectionPhase.Loaded)
            SignIn();
    }

    /// <summary>Call this when the caches contain the account.</summary>
    public void CompleteLoad() => SetPhase(ConnectionPhase.Loaded);

    /// <summary>Call this when the account cannot be loaded. Closes the connection.</summary>
    public void FailLoad()
    {
        // If the connection was lost, the client raises its own event.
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
