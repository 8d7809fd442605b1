using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Mirrors;

namespace Taloran.Shared.Game.Entities;

/// <summary>The rules and the outcome of the battle.</summary>
public sealed class RefereeEntity : Entity
{
    [SyncProperty] private readonly TriggerProperty _onFinished = new();
    [SyncProperty] private readonly Property<bool> _timedOut = new();
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _winnerTeam = new();
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _quitterTeam = new();

    /// <summary>Fires in the tick in which the battle is decided.</summary>
    public ITrigger OnFinished => _onFinished;

    public bool TimedOut { get => _timedOut.Value; set => _timedOut.Value = value; }

    /// <summary>The winner. <see cref="Team.None"/> until the end, and for a draw.</summary>
    public Team WinnerTeam { get => _winnerTeam.Value; set => _winnerTeam.Value = value; }

    /// <summary>The team that gave up, if any.</summary>
    public Team QuitterTeam { get => _quitterTeam.Value; set => _quitterTeam.Value = value; }

    public RefereeData Data => (RefereeData)EntityData;

    /// <summary>The rules of this battle. By default, these are the rules in <see cref="Data"/>.</summary>
    public RulesData Rules { get => field ?? Data.Rules; set; }

    /// <summary>How long the battle has lasted, in whole seconds.</summary>
    public int Time => (int)Timeline.CurrentTime;

    /// <summary>The time limit in seconds.</summary>
    public int TotalTime => Rules.Duration;

    public int RemainingTime => Math.Max(0, TotalTime - Time);

    public float TimeProgress => (float)Time / TotalTime;

    /// <summary>Whether the battle ends when its time is up.</summary>
    public bool CanTimeout => Rules.Timeout;

    public override void ResetState() => WinnerTeam = QuitterTeam = Team.None;
}
