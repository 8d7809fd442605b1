using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Mirrors;

namespace Taloran.Shared.Game.Entities;

/// <summary>The outcome of the battle, and the rules by which it ends.</summary>
public sealed class RefereeEntity : Entity
{
    [SyncProperty] private readonly TriggerProperty _onFinished = new();
    [SyncProperty] private readonly Property<bool> _timedOut = new();
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _winnerTeam = new();
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _quitterTeam = new();

    /// <summary>Fires in the tick in which the battle is decided.</summary>
    public ITrigger OnFinished => _onFinished;

    public bool TimedOut { get => _timedOut.Value; set => _timedOut.Value = value; }

    /// <summary>The winner, or none for a draw and before the end.</summary>
    public Team WinnerTeam { get => _winnerTeam.Value; set => _winnerTeam.Value = value; }

    /// <summary>The side that gave up, if one did.</summary>
    public Team QuitterTeam { get => _quitterTeam.Value; set => _quitterTeam.Value = value; }

    public RefereeData Data => (RefereeData)EntityData;

    /// <summary>The rules of this battle; those of its kind unless the match brings others.</summary>
    public RulesData Rules { get => field ?? Data.Rules; set; }

    /// <summary>The whole seconds that the battle has taken.</summary>
    public int Time => (int)Timeline.CurrentTime;

    /// <summary>The seconds that the battle may take.</summary>
    public int TotalTime => Rules.Duration;

    public int RemainingTime => Math.Max(0, TotalTime - Time);

    public float TimeProgress => (float)Time / TotalTime;

    /// <summary>Whether the battle ends when its time is over.</summary>
    public bool CanTimeout => Rules.Timeout;

    public override void ResetState() => WinnerTeam = QuitterTeam = Team.None;
}
