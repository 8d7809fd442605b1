using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

/// <summary>The set-up of a battle: its map, rules and players.</summary>
public sealed class Match
{
    private readonly MapData? _map;
    private readonly Player[] _players;

    public Match(MatchData data, MapData? map, DateTime startedAt, params IEnumerable<Player> players)
    {
        (Data, Rules) = (data, data.Rules);
        StartedAt = startedAt;
        _map = map;
        _players = [.. players];
        if (_players.DistinctBy(static player => player.Team).Count() < _players.Length)
            throw new ArgumentException("Two players of a match are in the same team.", nameof(players));
    }

    public MatchData Data { get; }

    /// <summary>The rules of the match. By default, these are the rules of its type.</summary>
    public RulesData Rules { get; init; }

    /// <summary>Whether the match has a map. It cannot be played without one.</summary>
    public bool HasMap => _map != null;

    public MapData Map => _map ?? throw new InvalidOperationException("The match has no map.");

    /// <summary>When the match was set up, in UTC.</summary>
    public DateTime StartedAt { get; }

    /// <summary>The players, in the order given to the constructor.</summary>
    public IReadOnlyList<Player> Players => _players;

    /// <summary>Returns the player of the given team, which must have one.</summary>
    public Player GetPlayer(Team team) => _players.First(player => player.Team == team);

    /// <summary>Returns the same match with the teams swapped, and with <see cref="StartedAt"/> set to the current time.</summary>
    public Match WithReversedTeams() =>
        new(Data, _map, DateTime.UtcNow, _players.Select(static player => player with { Team = Teams.Opposite(player.Team) })) { Rules = Rules };

    /// <summary>Returns the same match with other rules.</summary>
    public Match WithRules(RulesData rules) => new(Data, _map, StartedAt, _players) { Rules = rules };
}
