using Logging;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Ends the battle when time runs out, a team gives up or a castle falls.</summary>
public sealed class RefereeBehaviour : SimulationBehaviour
{
    private const string LogTag = "RefereeBehaviour";

    private RefereeEntity _referee = null!;
    private List<CastleEntity>? _castles;
    private List<PlayerEntity>? _players;

    // Only created once: a fallen castle is no longer in the battle's state but still decides the battle.
    private List<CastleEntity> Castles => _castles ??= [.. State.Get<CastleEntity>()];

    private List<PlayerEntity> Players => _players ??= [.. State.Get<PlayerEntity>()];

    /// <summary>Ends the battle immediately with the given winner.</summary>
    public void ForceWin(Team team) => Finish(team);

    /// <summary>Ends the battle immediately, as if its time had run out.</summary>
    public void ForceTimeout() => Timeout();

    /// <summary>Returns the team that holds the most terrains, or <see cref="Team.None"/> for a tie.</summary>
    public Team TiebreakWinnerByTerrains() => FindBest(Players, static player => player.TerrainCount);

    /// <summary>Returns the team whose castle is the least damaged, or <see cref="Team.None"/> for a tie.</summary>
    public Team TiebreakWinnerByHealth() => FindBest(Castles, static castle => castle.HealthRatio());

    protected override void OnCreated() => _referee = Require<RefereeEntity>();

    protected override void Simulate(float step)
    {
        if (_referee.CanTimeout && _referee.RemainingTime < 1)
        {
            Logger.LogInfo(LogTag, "Timed out.");
            Timeout();
        }
        else if (_referee.QuitterTeam != Team.None)
        {
            Logger.LogInfo(LogTag, $"{_referee.QuitterTeam} gave up.");
            Finish(Teams.Opposite(_referee.QuitterTeam));
        }
        else if (FindFallenCastle() is { } fallen)
        {
            Logger.LogInfo(LogTag, "Win condition.");
            Finish(Teams.Opposite(fallen.Team));
        }
    }

    private CastleEntity? FindFallenCastle()
    {
        foreach (var castle in Castles)
        {
            // Includes damage that has not been applied yet, so that the battle ends in the tick in which the castle falls.
            if (castle.WillDie())
                return castle;
        }
        return null;
    }

    private void Timeout()
    {
        _referee.TimedOut = true;
        Finish(TiebreakWinnerByTerrains());
    }

    private void Finish(Team winner)
    {
        _referee.WinnerTeam = winner;
        _referee.OnFinished.Trigger();
    }

    private static Team FindBest<T>(List<T> rivals, Func<T, float> score) where T : class, IHasTeam =>
        rivals.Find(one => rivals.TrueForAll(other => other == one || score(one) > score(other)))?.Team ?? Team.None;
}
