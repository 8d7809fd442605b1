using Logging;
using Taloran.Backend.Accounts;
using Taloran.Backend.Metagame;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Matchmaking;

/// <summary>Brings two players who wait together. Whoever finds nobody soon fights a bot.</summary>
public sealed class Matchmaker(Ledger ledger, AccountBook book, Opponents opponents, IBattles battles, TimeProvider clock)
{
    private const string LogTag = "Matchmaker";
    private const double ShortestWait = 1;
    private const double LongestWait = 4;

    private readonly Lock _lock = new();
    private readonly List<Seeker> _waiting = [];

    /// <summary>Looks for an opponent, and answers about how many seconds that takes.</summary>
    public double Find(ISession session, string account)
    {
        var seeker = new Seeker(session, account);
        lock (_lock)
        {
            if (_waiting.Contains(seeker))
                return LongestWait;
            if (_waiting.Find(other => other.Account != account) is { } opponent)
            {
                _waiting.Remove(opponent);
                Run(() => Pair(opponent, seeker), opponent, seeker);
                return ShortestWait;
            }
            _waiting.Add(seeker);
        }
        var wait = Task.Delay(TimeSpan.FromSeconds(ShortestWait + Random.Shared.NextDouble() * (LongestWait - ShortestWait)), clock);
        Run(async () =>
        {
            await wait;
            if (Cancel(session))
                await GiveBot(seeker);
        }, seeker);
        return LongestWait;
    }

    /// <summary>Stops looking; false when the player was not waiting.</summary>
    public bool Cancel(ISession session)
    {
        lock (_lock)
            return _waiting.RemoveAll(seeker => seeker.Session == session) > 0;
    }

    private static void Run(Func<Task> work, params Seeker[] seekers) => Task.Run(async () =>
    {
        try
        {
            await work();
        }
        catch (Exception error)
        {
            Logger.LogError(LogTag, "No battle came about.", error);
            // Devices wait until they hear something.
            foreach (var seeker in seekers)
                seeker.Session.Push(Pushes.MatchmakingError, new SimpleResponse { Code = "500", Msg = "no battle came about" });
        }
    });

    private async Task Pair(Seeker home, Seeker visitor)
    {
        var request = await ledger.Do(page => new CreateMatchRequest { Player = Describe(page, home), Opponent = Describe(page, visitor) });
        if (await battles.Create(request) is var (host, battle))
        {
            foreach (var (seeker, player) in new[] { home, visitor }.Zip(battle.Players))
            {
                seeker.Session.Push(Pushes.MatchFound, new MatchFoundPush
                {
                    Host = host.StartsWith(':') ? seeker.Session.Host + host : host,
                    Map = battle.Map,
                    MatchToken = player.MatchToken,
                    Team = player.Team,
                    Profile = player.Profile,
                    Opponent = player.Opponent,
                });
            }
            return;
        }
        await GiveBot(home);
        await GiveBot(visitor);
    }

    private CreateMatchRequest.Types.Player Describe(Page page, Seeker seeker)
    {
        var account = book.Open(page, seeker.Account);
        return new CreateMatchRequest.Types.Player { Profile = account.Profile, Reward = account.RollReward(), Arena = account.Arena };
    }

    private async Task GiveBot(Seeker seeker)
    {
        var battle = await ledger.Do(page =>
        {
            var account = book.Open(page, seeker.Account);
            return account.BeginBotBattle(opponents.Create(account.Profile));
        });
        seeker.Session.Push(Pushes.OfflineMatch, battle);
    }

    private sealed record Seeker(ISession Session, string Account);
}
