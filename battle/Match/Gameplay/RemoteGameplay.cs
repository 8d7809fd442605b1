using Engine;
using Engine.Loop;
using Logging;
using Taloran.Networking.Messages;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Presentation;
using Taloran.Shared.Game.Util;
using Taloran.Shared.Util;

namespace Taloran.Shared.Game.Model;

/// <summary>A session of a battle that runs on a server.</summary>
public sealed class RemoteGameplay : BaseGameplay
{
    private const string LogTag = "RemoteGameplay";

    // How long to keep trying to join. The server may still be closing the previous battle, or may not have noticed yet that this
    // player's connection was lost.
    private const double MaxRetrySeconds = 7;
    private const int RetryDelayMilliseconds = 1000;
    private const int WarningDelayMilliseconds = 1000;

    private readonly INetworkClient _client;
    private readonly string _matchToken;
    private string? _simulationVersion;
    private double? _firstAttemptTime;
    private bool _isRetryPending;
    private int _scaleChanges;

    /// <param name="matchToken">Proves the player's identity to the server. Never log it.</param>
    public RemoteGameplay(
        INetworkClient client,
        string matchToken,
        Match match,
        IPresentationWorld presentation,
        IActionScheduler scheduler,
        LocalActionValidator validator,
        PathFinder finder,
        Team simulationTeam)
        : base(match, presentation, scheduler, validator, finder, simulationTeam)
    {
        (_client, _matchToken) = (client, matchToken);
        presentation.Clock.OnScaleChanged += HandleScaleChange;
        CancellationToken.Register(() => presentation.Clock.OnScaleChanged -= HandleScaleChange);
        client.OnConnected += Join;
        client.OnError += HandleError;
        client.OnDisconnected += HandleDisconnection;
        client.RegisterCustomHandler<StartMessage>(NetworkMessageType.Start, message => BeginAsync(message).Detach());
        client.RegisterCustomHandler(NetworkMessageType.Timeout, NotifyFailedToStart);
        client.RegisterCustomHandler<EndMessage>(NetworkMessageType.End, message => NotifyReward(new Reward
        {
            Score = message.Score,
            SoftCurrency = message.SoftCurrency,
            ChestArena = message.ChestArena,
            ChestType = message.ChestType,
        }.WithLimited(message.Limited)));
    }

    public override int? Ping => _client.Ping;

    public override string Id => MatchId ?? "";

    public override string SimulationVersion => string.IsNullOrEmpty(_simulationVersion) ? "undefined" : _simulationVersion;

    public override int LatestTick => _client.NetworkClock?.LastReceivedTick ?? 0;

    private string? MatchId { get; set; }

    private bool HasMainEntities => Referee != null && HomePlayer != null && VisitorPlayer != null && HomeCastle != null && VisitorCastle != null;

    public override void Start()
    {
        _isRetryPending = false;
        _firstAttemptTime ??= EngineHost.Current!.Time;
        if (_client.Connected)
            Join();
        else
            _client.Connect(_matchToken);
    }

    public override void Stop()
    {
        _client.UnregisterCustomHandler(NetworkMessageType.Start);
        _client.UnregisterCustomHandler(NetworkMessageType.Timeout);
        _client.UnregisterCustomHandler(NetworkMessageType.End);
        _client.Shutdown();
    }

    public override void Resume()
    {
        // A lost connection only matters while the battle is running. After the battle, shutting down the client would remove the
        // last scene from the screen.
        if (Status != GameplayStatus.Running || _client.Connected)
            return;
        _client.Shutdown();
        NotifyDisconnected();
    }

    private void Join()
    {
        _client.Send(NetworkMessageType.Join, new JoinMessage { MatchToken = _matchToken });
        Logger.LogInfo(LogTag, "Joined.");
    }

    private void HandleError()
    {
        if (!TryScheduleRetry())
            NotifyError();
    }

    private void HandleDisconnection()
    {
        if (!TryScheduleRetry())
            NotifyDisconnected();
    }

    private bool TryScheduleRetry()
    {
        // A rejection and a disconnection soon after it count as one failure.
        if (_isRetryPending)
            return true;
        if (Status != GameplayStatus.Waiting || MatchId != null || EngineHost.Current!.Time - _firstAttemptTime >= MaxRetrySeconds)
            return false;
        _isRetryPending = true;
        AsyncUtils.DelayAsyncActionMillis(Start, RetryDelayMilliseconds, CancellationToken).Detach();
        return true;
    }

    private async Task BeginAsync(StartMessage message)
    {
        (_simulationVersion, MatchId) = (message.SimulationVersion, message.MatchId);
        if (!HasMainEntities)
            await EngineHost.Current!.Until(() => HasMainEntities, CancellationToken);
        NotifyStarted();
    }

    private void HandleScaleChange(int scale)
    {
        var change = ++_scaleChanges;
        if (scale != 0)
            NotifyConnectivityRecover();
        else
            AsyncUtils.DelayAsyncActionMillis(() => WarnIfStillWaiting(change), WarningDelayMilliseconds, CancellationToken).Detach();
    }

    // Only warns if the presentation is still waiting for new ticks. If this computer's clock runs fast, there are many short waits.
    private void WarnIfStillWaiting(int change)
    {
        if (change == _scaleChanges && Status != GameplayStatus.Finished)
            NotifyConnectivityWarning();
    }
}
