using Google.Protobuf;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Accounts;

/// <summary>Leaderboards of the world and of each country. Those who have not fought yet stand nowhere.</summary>
public sealed class Standings
{
    private const int MaxPageSize = 100;

    private readonly Rivals _rivals;
    private readonly Dictionary<string, Player> _players;
    private readonly Dictionary<string, Board> _boards = new(StringComparer.OrdinalIgnoreCase);

    public Standings(Ledger ledger, Rivals rivals)
    {
        _rivals = rivals;
        _players = ledger.ReadAll<AccountRecord>(Keys.Accounts).Where(HasPlayed).Select(static record => record.State.Player).ToDictionary(static player => player.Id);
        ledger.Saved += Note;
    }

    /// <summary>The best of a board and the player's own place on it.</summary>
    public Ranking GetTop(string name, int size, Player self)
    {
        if (!_boards.TryGetValue(name, out var board))
        {
            // Whoever can name a country adds nobody to the board of the world.
            board = _boards[name] = name == Leaderboards.Global
                ? new Board(_players.Values.Concat(Names.Locales.SelectMany(GetRivals)))
                : new Board(_players.Values.Where(player => string.Equals(player.Locale, name, StringComparison.OrdinalIgnoreCase)).Concat(GetRivals(name)));
        }
        var answer = new Ranking { Player = board.Find(self) };
        answer.Ranking_.Add(board.GetTop(Math.Clamp(size, 1, MaxPageSize)));
        return answer;
    }

    private static bool HasPlayed(AccountRecord account) => account.State.Stats.GamesPlayed > 0;

    private IEnumerable<Player> GetRivals(string country) => _rivals.GetCountry(country.ToLowerInvariant())
        .Select(static rival => new Player { Id = rival.Id, Name = rival.Name, Locale = rival.Locale, Score = rival.Score });

    private void Note(string key, IMessage record)
    {
        if (record is not AccountRecord account || !HasPlayed(account))
            return;
        var player = account.State.Player;
        var before = _players.GetValueOrDefault(player.Id);
        if (before != null && (before.Score, before.Name, before.Locale) == (player.Score, player.Name, player.Locale))
            return;
        _players[player.Id] = player;
        // Whoever has moved to another country leaves the board of the old one, which is made anew when somebody asks.
        if (before != null && before.Locale != player.Locale)
            _boards.Remove(before.Locale);
        foreach (var name in (string[])[Leaderboards.Global, player.Locale])
            _boards.GetValueOrDefault(name)?.Replace(before, player);
    }

    private sealed class Board
    {
        private static readonly Comparer<Player> Order = Comparer<Player>.Create(static (one, other) =>
            one.Score != other.Score ? other.Score.CompareTo(one.Score) : string.CompareOrdinal(one.Id, other.Id));

        private readonly List<Player> _players;
        private Ranking.Types.Member[]? _top;

        public Board(IEnumerable<Player> players)
        {
            _players = [.. players];
            _players.Sort(Order);
        }

        public void Replace(Player? before, Player now)
        {
            var highest = _players.Count;
            if (before != null && _players.BinarySearch(before, Order) is >= 0 and var left)
            {
                _players.RemoveAt(left);
                highest = left;
            }
            var place = ~_players.BinarySearch(now, Order);
            _players.Insert(place, now);
            if (Math.Min(highest, place) < MaxPageSize)
                _top = null;
        }

        // A score that is only about to be saved has its place too.
        public Ranking.Types.Member Find(Player player)
        {
            var place = _players.BinarySearch(player, Order);
            return Describe(player, place < 0 ? ~place : place);
        }

        public IEnumerable<Ranking.Types.Member> GetTop(int size) => (_top ??= [.. _players.Take(MaxPageSize).Select(Describe)]).Take(size);

        private static Ranking.Types.Member Describe(Player player, int place) =>
            new() { Id = player.Id, Name = player.Name, Locale = player.Locale, Score = player.Score, Rank = place + 1 };
    }
}
