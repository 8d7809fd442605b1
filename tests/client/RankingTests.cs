/*
 * Opens the ranking, league, ladder, battle log and profile screens in a simulated game and checks
 * what they show. A test starts with EnterHome, which gives the simulated servers made-up answers,
 * starts the requester and returns the account. The test may then replace answers, moves time on
 * with Run, Sleep or Advance, and looks up objects in the scene. xUnit creates a new instance for
 * each test case, so _game is not shared, whereas the studio fixture is. Dispose fails a test
 * whose game has recorded errors.
 */
using Engine.Interface;
using Engine.Tests;
using Quenda;
using Taloran.Client.Views.Account;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Home;
using Taloran.Client.Views.Ranking;
using Taloran.Shared.Protos;
using GameplayResult = Taloran.Shared.Game.Model.GameplayResult;
using Member = Taloran.Shared.Protos.Ranking.Types.Member;

namespace Taloran.Client.Tests;

/// <summary>Tests the rankings, the league and the profiles of players.</summary>
public sealed class RankingTests(StudioFixture studio) : IClassFixture<StudioFixture>, IDisposable
{
    private const string GetTopScores = "metagame.rankingHandler.getTopScores";
    private const string GetPlayerProfile = "metagame.playerHandler.getPlayerProfile";
    private const string GetLogs = "metagame.matchHandler.getLogs";

    private static readonly string[] Names = ["Maren", "Tobias", "Isolde", "Bertram", "Maelis", "Ansgar", "Leonie", "Oskar", "Hedwig", "Jorin"];

    private readonly TestGame _game = new();

    [Theory]
    [InlineData(57)]
    [InlineData(340)]
    [InlineData(14417)]
    public void Ranking_shows_the_players_own_rank_even_outside_the_top_100(int rank)
    {
        var account = EnterHome(TestAccount.CreateRich, rank);

        _game.Wireframe.PresentRanking(RankingContext.Global);
        _game.Run(5.5);

        // The servers send 100 members. At rank 57 the player is one of them, which makes 100
        // cells; at rank 340 he is sent only as Player, and his own cell is the 101st.
        Assert.Equal(100 + (rank > 100 ? 1 : 0), _game.FindAll<PlayerRankingCell>().Count);
        if (rank > 100)
        {
            // Long ranks shrink to fit on their medal.
            var place = _game.Find($"{rank}")!.Get<Text>()!;
            Assert.True(place.Extent.Y > place.Size * place.Shrinks);
            Assert.True(place.Extent.X < place.Object.Parent!.Rectangle!.Size.X - 4);
            _game.TakePictures(studio, $"Ranking_{rank}");
        }
        else
        {
            Assert.NotNull(_game.Find("Congratulations, you are in the top 100!"));
            var (list, row) = (_game.Find("View")!.Rectangle!.Bounds, _game.Find("Rowan")!.Parent!.Rectangle!.Bounds);
            Assert.InRange(row.Centre.Y, list.Centre.Y - 5, list.Centre.Y + 5);
            _game.TakeScreenPictures(studio, "Ranking_57");
        }
        // Earlier requests are forgotten, so that the check below concerns only the tap: the local
        // ranking must already be loaded. Its names end in " 2", the suffix that EnterHome adds
        // for leaderboards other than the global one.
        account.Servers.Requests.Clear();
        _game.Tap("IdleLocal");
        _game.Run(1);
        Assert.NotNull(_game.Find("Maren 2"));
        Assert.Empty(account.Servers.Requests);
    }

    [Theory]
    [InlineData(57)]
    [InlineData(340)]
    public void Ranking_shows_the_players_new_name_even_if_servers_send_the_old_one(int rank)
    {
        // EnterHome has already copied the old name into the servers' answer, so the new name
        // exists only in the cache. Rank 57 tests a row within the list, rank 340 the separate
        // one.
        EnterHome(TestAccount.CreateRich, rank).Caches.PlayerCache.SetName("Rosalind");

        _game.Wireframe.PresentRanking(RankingContext.Global);
        _game.Run(1);

        Assert.NotNull(_game.Find("Rosalind"));
        Assert.Null(_game.Find("Rowan"));
    }

    [Fact]
    public void New_ranking_replaces_an_outdated_one_as_soon_as_it_arrives()
    {
        var account = EnterHome(TestAccount.CreateRich, 57);
        _game.Host.Advance(301);
        // The answer is replaced only after the wait, so a ranking loaded earlier is outdated by
        // now. No other answer uses the suffix " 3", so finding it proves that the new ranking is
        // on screen.
        account.Servers.Responses[GetTopScores] = static _ => new Ranking { Ranking_ = { CreateMember(1, " 3") } };

        _game.Wireframe.PresentRanking(RankingContext.Global);
        _game.Run(0.5);

        Assert.NotNull(_game.Find("Maren 3"));
    }

    [Theory]
    [InlineData("new")]
    [InlineData("rich")]
    public void League_screen_congratulates_the_player_only_in_the_top_20(string kind)
    {
        var account = EnterHome(kind == "new" ? TestAccount.CreateNew : TestAccount.CreateRich, 1);
        SleepUntilLeagueEnds(account, 3600);

        _game.Wireframe.PresentRanking(RankingContext.League);
        _game.Run(2);

        Assert.Equal(97, _game.FindAll<PlayerRankingCell>().Count);
        // A player without victories in this season is not among the best.
        Assert.Null(_game.Find("OnTop"));

        // The victories are added while the league is on screen, so the test goes to another tab
        // and back to have it shown again with them.
        for (var i = 0; i < 20; i++)
            account.Caches.PlayerCache.AddMatchResult(GameplayResult.Victory);
        _game.Tap("IdleGlobal");
        _game.Tap("IdleLeague");
        _game.Run(1);
        Assert.NotNull(_game.Find("Congratulations, you are in the top 20!"));
        _game.TakeScreenPictures(studio, $"League_{kind}");
    }

    [Fact]
    public void League_screen_switches_to_the_next_season_while_it_is_open()
    {
        var account = EnterHome(TestAccount.CreateRich, 1);
        _game.Wireframe.PresentRanking(RankingContext.League);
        _game.Run(1);
        // This stops 2 seconds before the end. The next 1.1 seconds leave about 0.9, which may be
        // shown as 1 or 0; the last 2 seconds then cross into the new season.
        _game.Sleep(account.Caches.LeagueCache.TimeLeftInSeason.TotalSeconds - 2);
        _game.Run(1.1);
        Assert.NotNull(_game.Find("SEASON 1 ENDS IN 1 SECOND") ?? _game.Find("SEASON 1 ENDS IN 0 SECONDS"));

        _game.Run(2);

        Assert.NotNull(_game.Find("SEASON 2 ENDS IN 3 DAYS"));
        Assert.Equal(0, account.Caches.LeagueCache.PlayerInLeague!.Score);
    }

    [Fact]
    public void Ladder_screen_counts_down_to_the_end_of_the_ladder()
    {
        var account = EnterHome(TestAccount.CreateRich, 1);
        SleepUntilLeagueEnds(account, 30);
        _game.Wireframe.ViewControllerFactory.CreateWinningLadderViewController().PresentOver(_game.Wireframe.CurrentViewController!);
        _game.Run(1.5);
        _game.TakeScreenPictures(studio, "Ladder");

        Assert.Equal(100, _game.FindAll<PlayerRankingCell>().Count);
        var left = ReadSeconds();
        Assert.InRange(left, 20, 29);
        _game.Run(3);
        Assert.Equal(left - 3, ReadSeconds());

        // Turns "Ladder ends in 28s" into 28. A text in another form makes int.Parse throw, which
        // fails the test.
        int ReadSeconds() => int.Parse(_game.Find("TimeLeft")!.Get<Text>()!.Content.Replace("Ladder ends in ", "").TrimEnd('s'));
    }

    [Theory]
    [InlineData("new")]
    [InlineData("rich")]
    public void Battle_log_lists_results_and_opens_the_profiles_of_opponents(string kind)
    {
        var account = EnterHome(kind == "new" ? TestAccount.CreateNew : TestAccount.CreateRich, 1, delay: 2);
        account.Servers.Responses[GetPlayerProfile] = static _ => new GetPlayerProfileResponse
        {
            Profile = CreateProfile("Maelis"),
            Stats = new PlayerStats { MaxScore = 1500, Victories = 200, GamesPlayed = 390 },
        };
        _game.Wireframe.ViewControllerFactory.CreatePlayerProfilePopupViewController(_game.Wireframe).PresentOver(_game.Wireframe.CurrentViewController!);
        _game.Run(1);
        _game.TakeScreenPictures(studio, $"Profile_{kind}");

        _game.Tap("IdleLog");
        _game.Run(0.5);
        // Answers take 2 seconds here, so the log is still loading half a second after the tap and
        // must not be called empty yet.
        Assert.Null(_game.Find("You have not fought any battles yet."));
        _game.Run(3);
        _game.TakeScreenPictures(studio, $"BattleLog_{kind}");
        if (kind == "new")
        {
            Assert.NotNull(_game.Find("You have not fought any battles yet."));
            return;
        }
        var battles = _game.FindAll<BattleLogCellView>().ConvertAll(static cell => cell.Object);
        // A cell holds an object for each of the three words. Single throws if none or several are
        // active, so this also checks that they exclude each other.
        Assert.Equal(
            [("Victory", "+31"), ("Draw", "0"), ("Defeat", "-20")],
            battles.Select(static cell =>
                (new[] { "Victory", "Draw", "Defeat" }.Single(word => cell.Find(word)!.ActiveSelf), cell.Find("Score")!.Get<Text>()!.Content)));
        // Rarer cards start at a higher level.
        Assert.All(_game.FindAll<FighterView>(), static fighter =>
            Assert.Equal(
                ["3", "3", "3", "3", "5", "7"],
                fighter.Object.Find("Cards")!.Children.Select(static card => card.Find("Level")!.Get<Text>()!.Content)));
        _game.Tap("Maelis");
        _game.Run(3);

        Assert.Equal(2, _game.FindAll<PlayerProfileView>().Count);
        Assert.NotNull(_game.Find("390"));
        _game.TakePictures(studio, "Profile_other");
    }

    [Fact]
    public void Error_is_shown_when_a_player_profile_fails_to_load()
    {
        var account = EnterHome(TestAccount.CreateRich, 57);
        account.Servers.Responses[GetPlayerProfile] = static _ => new QuendaError("KAR-500", "no");
        _game.Wireframe.PresentRanking(RankingContext.Global);
        _game.Run(1);

        _game.Tap("Rowan");
        _game.RunUntil(() => _game.Find("Failed to load player info.") != null, within: 20);

        Assert.Empty(_game.FindAll<RequestBlockView>());
    }

    public void Dispose()
    {
        // The game is disposed first, so that errors recorded while it shuts down are found as
        // well.
        _game.Dispose();
        Assert.Empty(_game.Errors);
    }

    private static Profile CreateProfile(string name) => new()
    {
        Id = $"{Guid.NewGuid()}",
        Name = name,
        Locale = "mx",
        Score = 1180,
        Level = 6,
        Deck =
        {
            new[] { "swordsman", "archer", "spearman", "ballista", "sapper", "watchtower" }
                .Select(static key => new Profile.Types.Card { Id = key, Level = 3 }),
        },
    };

    /// <summary>
    /// Leaves slightly less than the given seconds in the season, because of the short run at the
    /// end. The season must have more than that left at the start, or Sleep gets a negative time.
    /// </summary>
    private void SleepUntilLeagueEnds(TestAccount account, int seconds)
    {
        account.Caches.LeagueCache.UpdateLeagueRanking();
        _game.Sleep(account.Caches.LeagueCache.TimeLeftInSeason.TotalSeconds - seconds);
        _game.Run(0.1);
    }

    /// <summary>
    /// Enters the home screen with prepared servers. The player's entry is made once, so later
    /// changes of his name or score in the cache do not reach the answers. His number of games, by
    /// contrast, is read for each request for logs.
    /// </summary>
    private TestAccount EnterHome(Func<TestAccount> create, int rank, double delay = 0)
    {
        var account = _game.EnterHome(create);
        var player = account.Caches.PlayerCache;
        var own = new Member { Id = player.PublicId, Name = player.Name, Locale = player.Locale, Rank = rank, Score = player.Score };
        account.Servers.Responses[GetTopScores] = request => new Ranking
        {
            Player = own,
            Ranking_ =
            {
                Enumerable.Range(1, 100)
                    .Select(i => i == rank ? own : CreateMember(i, ((GetRankingRequest)request).Leaderboard == "global" ? "" : " 2")),
            },
        };
        account.Servers.Responses[GetLogs] = _ => new GetLogsResponse
        {
            MatchLogs = { player.GamesPlayed == 0 ? [] : new[] { CreateLog(31, Result.Won), CreateLog(0, Result.Draw), CreateLog(-20, Result.Lost) } },
        };
        // The requester starts last, when the answers and the delay are in place, so that they
        // already apply to its first requests.
        account.Servers.ResponseDelay = delay;
        account.Clients.AsyncRequester.Start();
        _game.Run(0.1);
        return account;

        // The score change also shifts the start: 31, 0 and -20 give 3969, 4000 and 4020 seconds
        // ago, so the newest battle is sent first.
        GetLogsResponse.Types.MatchLog CreateLog(int delta, Result result) => new()
        {
            MatchId = $"{Guid.NewGuid()}",
            Map = "twin_fords",
            StartedAt = new DateTimeOffset(_game.Now).ToUnixTimeSeconds() - 4000 + delta,
            ScoreDelta = delta,
            Result = result,
            Profile = CreateProfile(player.Name),
            Opponent = CreateProfile("Maelis"),
        };
    }

    /// <summary>
    /// Makes a member from a rank of at least 1. Rank 12 with suffix " 2" gives "Tobias 2", locale
    /// "de" and 4000 - 108 = 3892 points. Scores fall as ranks rise, and the identifier is new on
    /// each call.
    /// </summary>
    private static Member CreateMember(int rank, string suffix) =>
        new()
        {
            Id = $"{Guid.NewGuid()}",
            Name = Names[(rank - 1) % Names.Length] + suffix,
            Locale = rank % 3 == 0 ? "de" : "es",
            Rank = rank,
            Score = 4000 - (rank * 9),
        };
}
