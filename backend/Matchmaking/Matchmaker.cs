using Logging;
using Taloran.Backend.Accounts;
using Taloran.Backend.Metagame;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Matchmaking;

/// <summary>Brings two players who wait together. Whoever finds nobody soon fights a bot.</summary>
/// <param name="hasCompany">Tells whether others are connected than the player of an account.</param>
public sealed class Matchmaker(Ledger ledger, AccountBook book, Opponents opponents, IBattles battles, Func<string, bool> hasCompany, TimeProvider clock)
{
    private const string LogTag = "Matchmaker";
    private const double MinWait = 1;
    private const double MaxWaitAlone = 3;

    // Long enough that two people meet, and that one of them can think better of it.
    private const double WaitForPeople = 10;

    private readonly Lock _lock = new();
    private readonly List<Seeker> _seekers = [];
    private readonly Attendance _attendance = new(clock);

    /// <summary>Looks for an opponent, and answers about how many seconds that takes.</summary>
    /// <param name="isReliable">Whether the player has come to the last battles against others.</param>
    public double Find(ISession session, string account, bool isReliable = false)
    {
        ISession formerSession;
        double estimate;
        lock (_lock)
        {
            if (_seekers.Find(known => known.Account == account) is not { } former)
                return Begin(session, account, isReliable);
            // Each account has one search, which goes on when the player asks again, perhaps over a new line.
            (formerSession, former.Session, estimate) = (former.Session, session, former.Estimate);
        }
        if (formerSession != session)
            Fail(formerSession, "the search goes on elsewhere");
        return estimate;
    }

    /// <summary>Stops looking; false when the player was not waiting.</summary>
    public bool Cancel(ISession session)
    {
        lock (_lock)
            return _seekers.RemoveAll(seeker => seeker.Session == session && !seeker.Served) > 0;
    }

    /// <summary>Notes that a battle did not begin, since not all players came.</summary>
    public async Task Miss(MissMatchRequest report)
    {
        // When nobody came, that was hardly the players' fault.
        if (report.Present.Count == 0)
            return;
        lock (_lock)
            _attendance.Note(report);
        await ledger.Do(page =>
        {
            foreach (var account in report.Absent)
                book.OpenBattles(page, account).Miss();
            return true;
        });
    }

    /// <summary>Whether a battle was given to players from different addresses not long ago.</summary>
    public bool HasJoinedStrangers(string battle)
    {
        lock (_lock)
            return _attendance.HasJoinedStrangers(battle);
    }

    // Always tells the device, which waits until it hears something.
    private static void Fail(ISession session, string reason) => session.Push(Pushes.MatchmakingError, new SimpleResponse { Code = "500", Msg = reason });

    private double Begin(ISession session, string account, bool isReliable)
    {
        // Whoever has left a battle that still takes up a server gets no second one, and nobody takes all servers with many accounts.
        var meetsPeople = session.Content.HasSameBattles && _attendance.IsTrusted(session, account, isReliable) && !battles.IsFighting(account) && session.TryMake("battle");
        var waitsForPeople = meetsPeople && hasCompany(account) && !_attendance.HasWaited(account);
        var seeker = new Seeker(account, isReliable, meetsPeople, session, book.Now) { Estimate = waitsForPeople ? WaitForPeople : MaxWaitAlone };
        var opponent = meetsPeople ? _seekers.Find(other => other is { MeetsPeople: true, Served: false } && _attendance.IsTrusted(other.Session, other.Account, other.IsReliable)) : null;
        _seekers.Add(seeker);
        if (opponent == null)
        {
            _ = WaitForBot(seeker, waitsForPeople ? WaitForPeople : MinWait + Random.Shared.NextDouble() * (MaxWaitAlone - MinWait));
            return seeker.Estimate;
        }
        Serve(() => Pair(opponent, seeker), opponent, seeker);
        return seeker.Estimate = MinWait;
    }

    private async Task WaitForBot(Seeker seeker, double seconds)
    {
        await Task.Delay(TimeSpan.FromSeconds(seconds), clock);
        lock (_lock)
        {
            if (_seekers.Contains(seeker) && !seeker.Served)
                Serve(() => GiveBot(seeker), seeker);
        }
    }

    private void Serve(Func<Task> work, params Seeker[] seekers)
    {
        foreach (var seeker in seekers)
            seeker.Served = true;
        Task.Run(async () =>
        {
            try
            {
                await work();
            }
            catch (Exception error)
            {
                Logger.LogError(LogTag, "No battle came about.", error);
                foreach (var seeker in seekers)
                    Fail(End(seeker), "no battle came about");
            }
        });
    }

    /// <summary>Ends a search, so that the player can begin the next one, and answers who has to hear of it.</summary>
    private ISession End(Seeker seeker)
    {
        lock (_lock)
        {
            _seekers.Remove(seeker);
            return seeker.Session;
        }
    }

    private async Task Pair(Seeker home, Seeker visitor)
    {
        var request = await ledger.Do(page => new CreateMatchRequest { Player = Describe(page, home, visitor), Opponent = Describe(page, visitor, home) });
        if (await battles.Create(request) is var (host, battle))
        {
            lock (_lock)
                _attendance.Invite(battle.MatchId, (home.Account, home.Session.Address), (visitor.Account, visitor.Session.Address));
            foreach (var (seeker, player) in new[] { home, visitor }.Zip(battle.Players))
            {
                var session = End(seeker);
                session.Push(Pushes.MatchFound, new MatchFoundPush
                {
                    Host = host.StartsWith(':') ? session.Host + host : host,
                    Nearby = host.StartsWith(':'),
                    Map = battle.Map,
                    MatchId = battle.MatchId,
                    MatchToken = player.MatchToken,
                    Team = player.Team,
                    Profile = player.Profile,
                    Opponent = player.Opponent,
                });
            }
            return;
        }
        // Each by itself: the other one may come from an address whose requests wait for long.
        foreach (var seeker in (Seeker[])[home, visitor])
            Serve(() => GiveBot(seeker), seeker);
    }

    private CreateMatchRequest.Types.Player Describe(Page page, Seeker seeker, Seeker opponent)
    {
        var account = book.Open(page, seeker.Account);
        var reward = account.GetReward();
        var battles = book.ReadBattles(page, seeker.Account);
        return new CreateMatchRequest.Types.Player
        {
            Profile = account.Profile,
            Reward = battles.Limit(reward, opponent.Account, quick: false),
            QuickReward = battles.Limit(reward, opponent.Account, quick: true),
            Arena = account.Arena,
        };
    }

    private async Task GiveBot(Seeker seeker)
    {
        // At the cost of the player's address, from where many may look for battles again and again.
        var battle = await ledger.Do(
            page =>
            {
                var account = book.Open(page, seeker.Account);
                return account.BeginBotBattle(opponents.Create(account.Profile, seeker.Session.Content.Missing), seeker.Since);
            },
            seeker.Session.Share);
        End(seeker).Push(Pushes.OfflineMatch, battle);
    }

    private sealed class Seeker(string account, bool isReliable, bool meetsPeople, ISession session, long since)
    {
        public bool IsReliable => isReliable;

        public long Since => since;

        public string Account => account;

        public bool MeetsPeople => meetsPeople;

        /// <summary>Where the player waits now.</summary>
        public ISession Session { get; set; } = session;

        public double Estimate { get; set; }

        /// <summary>Whether a battle is being set up.</summary>
        public bool Served { get; set; }
    }
}
