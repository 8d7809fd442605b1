using Google.Protobuf;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Accounts;

/// <summary>The leaderboards of the world and of each country. Players appear there after their first battle.</summary>
public sealed class Standings
{
    private const int MaxPageSize = 100;

    private readonly LeaderboardBots _bots;
    private readonly Dictionary<string, Player> _players;
    private readonly Dictionary<string, Board> _boards = new(StringComparer.OrdinalIgnoreCase);

    public Standings(PlayerDatabase database, LeaderboardBots bots)
    {
        _bots = bots;
        _players = database.ReadAll<AccountRecord>(RecordKeys.AccountPrefix)
            .Where(HasPlayed)
            .Select(static record => record.State.Player)
            .ToDictionary(static player => player.Id);
        database.Saved += OnRecordSaved;
    }

    /// <summary>Returns the best players of a leaderboard and the given player's own rank.</summary>
    public Ranking GetTop(string name, int size, Player self)
    {
        if (!_boards.TryGetValue(name, out var board))
        {
            // The global leaderboard has the bots of a fixed list of countries so that clients cannot add bots by requesting the
            // leaderboards of other countries.
            board = _boards[name] = name == Leaderboards.Global
                ? new Board(_players.Values.Concat(NameGenerator.Locales.SelectMany(GetBots)))
                : new Board(_players.Values.Where(player => string.Equals(player.Locale, name, StringComparison.OrdinalIgnoreCase)).Concat(GetBots(name)));
        }
        var ranking = new Ranking { Player = board.Find(self) };
        ranking.Ranking_.Add(board.GetTop(Math.Clamp(size, 1, MaxPageSize)));
        return ranking;
    }

    private static bool HasPlayed(AccountRecord account) => account.State.Stats.GamesPlayed > 0;

    private IEnumerable<Player> GetBots(string country) => _bots.GetByCountry(country.ToLowerInvariant())
        .Select(static bot => new Player { Id = bot.Id, Name = bot.Name, Locale = bot.Locale, Score = bot.Score });

    private void OnRecordSaved(string key, IMessage record)
    {
        if (record is not AccountRecord account || !HasPlayed(account))
            return;
        var player = account.State.Player;
        var before = _players.GetValueOrDefault(player.Id);
        if (before != null && (before.Score, before.Name, before.Locale) == (player.Score, player.Name, player.Locale))
            return;
        _players[player.Id] = player;
        // If a player has moved, discards the leaderboard of the old country. It is created again, without the player, when a
        // client next requests it.
        if (before != null && before.Locale != player.Locale)
            _boards.Remove(before.Locale);
        foreach (var name in (string[])[Leaderboards.Global, player.Locale])
            _boards.GetValueOrDefault(name)?.Replace(before, player);
    }

    private sealed class Board
    {
        private static readonly Comparer<Player> ByScore = Comparer<Player>.Create(static (one, other) =>
            one.Score != other.Score ? other.Score.CompareTo(one.Score) : string.CompareOrdinal(one.Id, other.Id));

        private readonly List<Player> _players;
        private Ranking.Types.Member[]? _top;

        public Board(IEnumerable<Player> players)
        {
            _players = [.. players];
            _players.Sort(ByScore);
        }

        public void Replace(Player? before, Player now)
        {
            var highest = _players.Count;
            if (before != null && _players.BinarySearch(before, ByScore) is >= 0 and var oldPlace)
            {
                _players.RemoveAt(oldPlace);
                highest = oldPlace;
            }
            var place = ~_players.BinarySearch(now, ByScore);
            _players.Insert(place, now);
            if (Math.Min(highest, place) < MaxPageSize)
                _top = null;
        }

        // Also returns a rank for a new score that has not been saved yet.
        public Ranking.Types.Member Find(Player player)
        {
            var place = _players.BinarySearch(player, ByScore);
            return CreateMember(player, place < 0 ? ~place : place);
        }

        public IEnumerable<Ranking.Types.Member> GetTop(int size) => (_top ??= [.. _players.Take(MaxPageSize).Select(CreateMember)]).Take(size);

        private static Ranking.Types.Member CreateMember(Player player, int place) =>
            new() { Id = player.Id, Name = player.Name, Locale = player.Locale, Score = player.Score, Rank = place + 1 };
    }
}
