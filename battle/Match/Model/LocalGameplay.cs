/*
 * Links a room to the presentation and to the events of the player's session. Start hands the
 * match to the room, whose OnStarted runs the presentation on the simulation's clock before the
 * start is reported. OnFinished then passes the reward on, and Stop shuts the room down.
 */
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Presentation;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Model;

/// <summary>A battle that runs in this process.</summary>
public sealed class LocalGameplay : BaseGameplay
{
    private readonly IRoom _room;

    /// <param name="rewardDelegate">Says what a result brings; without it there is no reward.</param>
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

    internal IRoom Room => _room;

    /// <summary>
    /// For a Visitor, the teams are swapped on the way in: a player listed as Home in Match enters
    /// the simulation as Visitor.
    /// </summary>
    public override void Start() => _room.Start(SimulationTeam == Team.Visitor ? Match.WithReversedTeams() : Match);

    public override void Stop() => _room.Shutdown();
}
