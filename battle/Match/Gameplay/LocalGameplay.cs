using Engine;
using Engine.Loop;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Presentation;
using Taloran.Shared.Game.Simulation;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Model;

/// <summary>A session of a battle that runs in this process.</summary>
public sealed class LocalGameplay : BaseGameplay
{
    private const int MaxOfflineChecks = 6;
    private const int MinStartDelay = 500;

    private readonly IRoom _room;
    private int _offlineChecks;

    /// <param name="rewardDelegate">Returns the reward for a result. Null means no reward.</param>
    public LocalGameplay(
        IRoom room,
        Match match,
        Func<GameplayResult, Reward?>? rewardDelegate,
        IPresentationWorld presentation,
        IActionScheduler scheduler,
        LocalActionValidator validator,
        PathFinder finder,
        Team simulationTeam)
        : base(match, presentation, scheduler, validator, finder, simulationTeam)
    {
        _room = room;
        room.OnStarted += _ =>
        {
            presentation.Run(new LocalEstimator(room.Simulation.Clock), 0);
            NotifyStarted();
        };
        OnFinished += result => NotifyReward(rewardDelegate?.Invoke(result));
    }

    public override int? Ping => 0;

    public override string Id { get; } = Guid.NewGuid().ToString();

    public override string SimulationVersion => "local";

    public override int LatestTick => Simulation.Clock.Tick;

    /// <summary>
    /// Whether the battle behaves as if it ran on a server: it starts after a delay, and is aborted if there is no network
    /// for a while.
    /// </summary>
    public bool FakeConnection { get; set; }

    /// <summary>The simulation, which tutorial battles pause and change.</summary>
    public SimulationWorld Simulation => _room.Simulation;

    internal IRoom Room => _room;

    public override void Start() => StartAsync().Detach();

    public override void Stop() => _room.Shutdown();

    public override void Pause() => Simulation.Clock.Held = true;

    public override void Resume() => Simulation.Clock.Held = false;

    public override void HealthCheck()
    {
        if (!FakeConnection)
            return;
        _offlineChecks = EngineHost.Current!.Web.IsReachable ? 0 : _offlineChecks + 1;
        if (_offlineChecks < MaxOfflineChecks)
            return;
        _offlineChecks = 0;
        ForceDisconnection();
    }

    private async Task StartAsync()
    {
        var host = EngineHost.Current!;
        if (FakeConnection)
            await host.Delay(MinStartDelay * (1 + host.Random.NextDouble()), CancellationToken);
        if (Simulation.Clock.Held)
            await host.Until(() => !Simulation.Clock.Held, CancellationToken);
        _room.Start(SimulationTeam == Team.Visitor ? Match.WithReversedTeams() : Match);
    }

    private void ForceDisconnection()
    {
        if (Status != GameplayStatus.Running)
            return;
        _room.Simulation.Pause();
        NotifyDisconnected();
    }
}
