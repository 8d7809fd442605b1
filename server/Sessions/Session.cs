using Engine;
using Logging;
using Taloran.Server.Model;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;
using Player = Taloran.Server.Model.Player;

namespace Taloran.Server.Sessions;

/// <summary>A battle, from its setup to its results, with the players who may join.</summary>
public sealed class Session(Match match, IReadOnlyList<Player> authorizedPlayers)
{
    private const string LogTag = "Session";

    private readonly HashSet<Player> _players = new(ReferenceEqualityComparer.Instance);
    private IEnumerable<Result> _results = [];
    private double _startedAt;

    /// <summary>Raised when all players have joined.</summary>
    public event Action? OnStart;

    /// <summary>Raised when the battle is over or will not take place.</summary>
    public event Action? OnEnd;

    /// <summary>Raised if the battle is cancelled before its start, usually because not all players have joined in time.</summary>
    public event Action? OnTimeout;

    public enum Phase
    {
        Waiting,
        Started,
        Ended,
    }

    public string Id { get; } = Guid.NewGuid().ToString();

    public Match Match { get; } = match;

    /// <summary>The players who have joined, except those who left before the battle started.</summary>
    public IEnumerable<Player> Present => _players;

    public IEnumerable<Player> Absent => authorizedPlayers.Where(player => !_players.Contains(player));

    public Phase State { get; private set; }

    /// <summary>Whether a token belongs to one of the players.</summary>
    public bool Expects(string matchToken) => Find(matchToken) != null;

    /// <summary>
    /// Admits the player with the given token and returns their team. Players can join again. Throws if no player has this token.
    /// </summary>
    public Team Join(string matchToken)
    {
        var player = Find(matchToken) ?? throw new UnauthorizedAccessException("Player not authorized");
        _players.Add(player);
        if (State == Phase.Waiting && _players.Count == authorizedPlayers.Count)
        {
            Logger.LogInfo(LogTag, $"Notifying start (all {_players.Count} players joined).");
            _startedAt = EngineHost.Current!.Time;
            State = Phase.Started;
            OnStart?.Invoke();
        }
        return player.Team;
    }

    /// <summary>Removes a player who leaves before the battle has started, as if they had never joined.</summary>
    public void Leave(Team team) => _players.RemoveWhere(player => player.Team == team);

    /// <summary>Waits until all players have joined. If they do not join in time, cancels the battle and returns false.</summary>
    public async Task<bool> Started(int timeoutMilliseconds)
    {
        var host = EngineHost.Current!;
        var deadline = host.Time + timeoutMilliseconds / 1000.0;
        // Only checks this once per frame. Otherwise, the battle could start before the last player's connection has a team.
        await host.Until(() => State != Phase.Waiting || host.Time >= deadline);
        Timeout();
        return State == Phase.Started;
    }

    /// <summary>Waits until the battle is over and its last tick is complete.</summary>
    public async Task<IEnumerable<Result>> Ended()
    {
        await EngineHost.Current!.Until(() => State == Phase.Ended);
        return _results;
    }

    /// <summary>Ends the battle. Has no effect if it is already over.</summary>
    public void End(Team winner)
    {
        if (State == Phase.Ended)
            return;
        Logger.LogInfo(LogTag, "Notifying end.");
        _results = Result.Build(authorizedPlayers, winner, EngineHost.Current!.Time - _startedAt);
        State = Phase.Ended;
        OnEnd?.Invoke();
    }

    /// <summary>Cancels a battle that has not started.</summary>
    public void Timeout()
    {
        if (State != Phase.Waiting)
            return;
        Logger.LogInfo(LogTag, "Match timed out (players did not connect).");
        State = Phase.Ended;
        OnEnd?.Invoke();
        OnTimeout?.Invoke();
    }

    private Player? Find(string matchToken) =>
        authorizedPlayers.FirstOrDefault(player => string.Equals(player.MatchToken, matchToken, StringComparison.Ordinal));
}
