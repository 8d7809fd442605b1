using System.Globalization;
using Engine;
using Qel;
using Taloran.Client.App;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Cache;

/// <summary>
/// A simulated league on this device, in which the player competes with 99 invented rivals for the most victories in a season of
/// four days. Raises no event when the ranking changes, so call <see cref="UpdateLeagueRanking"/> before showing it.
/// </summary>
public sealed class LeagueCache(PlayerCache playerCache) : MetagameCache
{
    private const string LastSeenPosition = "playerLastSeenPosition";
    private const string LastPlayedSeason = "lastPlayedSeason";
    private const string FirstSeasonTime = "firstSeasonStart";
    private const string PrizeToClaim = "HasLeaguePrizeToClaim";
    private const string PrizeSeasonKey = "leaguePrizeSeason";
    private const string PlayerKey = "leaguePlayer";
    private const string WinsAtStartOfSeason = "playerWinsStartOfSeason";
    private const int SeasonDuration = LeagueRules.SecondsInSeason;
    private const int NumberOfRivals = 99;

    // "it" and "es" are listed twice because they should be twice as common.
    private static readonly string[] FakeLocales =
        ["nl", "eg", "mx", "dk", "ie", "th", "nz", "se", "it", "es", "ru", "id", "it", "sg", "au", "vn", "es", "br", "ca"];

    private readonly EngineHost _host = EngineHost.Current!;
    private List<LeagueMember> _leagueMembers = [];
    private Ranking? _leagueRanking;

    /// <summary>The members, ordered by rank, or null before the first update.</summary>
    public Ranking.Types.Member[]? LeagueRanking => _leagueRanking == null ? null : [.. _leagueRanking.Ranking_];

    public Ranking.Types.Member? PlayerInLeague => _leagueRanking?.Ranking_.FirstOrDefault(member => member.Id == playerCache.PublicId);

    /// <summary>The number of the current season, starting with 1.</summary>
    public int CurrentSeason => (int)(SecondsSinceStart / SeasonDuration) + 1;

    public TimeSpan TimeLeftInSeason => TimeSpan.FromSeconds(SeasonDuration - (SecondsSinceStart % SeasonDuration));

    /// <summary>The player's rank, starting with 1, or -1 before the first update.</summary>
    public int CurrentPositionInLeague => PlayerInLeague?.Rank ?? -1;

    /// <summary>The rank that the player last saw in this season, or -1 if there is none.</summary>
    public static int LastSavedPosition => AccountPrefs.GetInt(LastSeenPosition, -1);

    /// <summary>The rank that won the unclaimed prize, or -1 if there is no prize.</summary>
    public static int GetPrizePosition => AccountPrefs.GetInt(PrizeToClaim, -1);

    /// <summary>The Unix time at which the season of the unclaimed prize ended, or 0 if it is unknown. Identifies the season.</summary>
    public static long PrizeSeason => AccountPrefs.GetInt(PrizeSeasonKey);

    /// <summary>Whether the first season has started on this device.</summary>
    public static bool HasStarted => AccountPrefs.HasKey(LastPlayedSeason);

    private static int LastSeason => Math.Max(1, AccountPrefs.GetInt(LastPlayedSeason));

    private static long StartTime
    {
        get
        {
            var start = AccountPrefs.GetInt(FirstSeasonTime, int.CreateSaturating(Now));
            // Corrects a start in the future, which a wrong clock can cause. Otherwise, the season might not end for years.
            var seasonsBefore = (LastSeason - 1) * (long)SeasonDuration;
            var latest = int.CreateSaturating(Waits.Limit(start + seasonsBefore, Now, 0) - seasonsBefore);
            if (latest < start)
                AccountPrefs.SetInt(FirstSeasonTime, latest);
            return latest;
        }
    }

    private static long SecondsSinceStart => Now - StartTime;

    private static long Now => AppDateTime.UtcNow.ToEpoch();

    /// <summary>Returns the type of chest for a rank.</summary>
    public static string GetPrize(int position) => LeagueRules.GetPrize(position);

    /// <summary>Deletes the unclaimed prize. Call this when the player has received it, or if the servers say that there is none.</summary>
    public static void ClearPrize()
    {
        AccountPrefs.DeleteKey(PrizeToClaim);
        AccountPrefs.DeleteKey(PrizeSeasonKey);
        AccountPrefs.Save();
    }

    /// <summary>Updates the ranking. Starts a new season if the last one has ended.</summary>
    public void UpdateLeagueRanking()
    {
        if (!HasStarted || BelongsToAnotherAccount())
            StartLeague();
        else if (LastSeason != CurrentSeason)
            EndSeason();
        RankMembers(CurrentSeason, (int)(SecondsSinceStart % SeasonDuration));
        _leagueRanking = new Ranking
        {
            Ranking_ =
            {
                _leagueMembers.Select(static (member, i) => new Ranking.Types.Member
                {
                    Id = member.Id, Name = member.Name, Locale = member.Locale, Rank = i + 1, Score = member.Wins,
                }),
            },
        };
        AccountPrefs.Save();
    }

    /// <summary>Stores the current rank as the one that the player last saw.</summary>
    public void SaveCurrentSeenPosition()
    {
        AccountPrefs.SetInt(LastSeenPosition, CurrentPositionInLeague);
        AccountPrefs.Save();
    }

    private static string GetWinsKey(int season) => WinsAtStartOfSeason + season.ToString(CultureInfo.InvariantCulture);

    private static long GetSeasonEnd(int season) => StartTime + (season * (long)SeasonDuration);

    /// <summary>Also returns true if the servers have lost the account and created it again.</summary>
    private bool BelongsToAnotherAccount()
    {
        var createdAt = playerCache.CreatedAt.ToEpoch();
        return AccountPrefs.GetString(PlayerKey, playerCache.PublicId) != playerCache.PublicId
            || (createdAt <= Now && GetSeasonEnd(LastSeason - 1) < createdAt - LeagueRules.MaxHeadStart);
    }

    private void StartLeague()
    {
        if (AccountPrefs.GetString(PlayerKey, playerCache.PublicId) != playerCache.PublicId)
            ClearPrize();
        // Counts the seasons from a random time in the 24 hours before the account was created. The servers count from the start of
        // those 24 hours, so each season ends on the servers first.
        var age = Math.Max(0, Now - playerCache.CreatedAt.ToEpoch()) + _host.ShuffleRandom.Next(LeagueRules.MaxHeadStart);
        AccountPrefs.SetInt(FirstSeasonTime, int.CreateSaturating(Now - (age % SeasonDuration)));
        StartSeason(1);
    }

    private void EndSeason()
    {
        var ended = LastSeason;
        RankMembers(ended, SeasonDuration);
        var position = _leagueMembers.FindIndex(member => member.Id == playerCache.PublicId) + 1;
        if (position <= LeagueRules.PrizePlaces)
        {
            AccountPrefs.SetInt(PrizeToClaim, position);
            AccountPrefs.SetInt(PrizeSeasonKey, int.CreateSaturating(GetSeasonEnd(ended)));
            Analytics.GotPrizeInLeague(position);
        }
        StartSeason(CurrentSeason);
    }

    private void StartSeason(int season)
    {
        AccountPrefs.SetInt(LastSeenPosition, -1);
        AccountPrefs.SetInt(GetWinsKey(season), playerCache.Victories);
        AccountPrefs.SetInt(LastPlayedSeason, season);
        AccountPrefs.SetString(PlayerKey, playerCache.PublicId);
        LeagueMember.Clear(NumberOfRivals);
        _leagueMembers = [];
    }

    /// <param name="elapsedSeconds">The time since the start of the season.</param>
    private void RankMembers(int season, int elapsedSeconds)
    {
        if (_leagueMembers.Count == 0)
            CreateMembers();
        var winsAtStart = AccountPrefs.GetInt(GetWinsKey(season));
        // If the servers have lost some of the player's victories, the number for this season would otherwise be negative.
        if (playerCache.Victories < winsAtStart)
            AccountPrefs.SetInt(GetWinsKey(season), winsAtStart = playerCache.Victories);
        foreach (var member in _leagueMembers)
        {
            if (member.Id == playerCache.PublicId)
                member.Wins = playerCache.Victories - winsAtStart;
            else
                member.ProcessLeagueMember(elapsedSeconds, LeagueRules.DaysInSeason, _host.ShuffleRandom);
        }
        _leagueMembers = [.. _leagueMembers.OrderByDescending(static member => member.Wins)];
    }

    /// <summary>Returns the rivals' names from a string with one name per line.</summary>
    public static string[] ReadNames(string text) => text.Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);

    private void CreateMembers()
    {
        var random = _host.ShuffleRandom;
        var names = ReadNames(_host.Resources.ReadText("league/nicknames") ?? throw new FileNotFoundException("The league has no names for its members."));
        _leagueMembers.Add(new LeagueMember(() => playerCache.Name, playerCache.PublicId, playerCache.Locale));
        // A few rivals play far more than the others.
        var top = random.Next(2, 10);
        for (var i = 1; i <= NumberOfRivals; i++)
        {
            var matchesPerDay = i < top ? random.Next(15, 40) : random.Next(4);
            var profile = random.Next(2) == 0 ? VictoryChanceProfile.Alternating : VictoryChanceProfile.Linear;
            _leagueMembers.Add(new LeagueMember(names.RandomElement()!, i, profile, matchesPerDay, FakeLocales.RandomElement()!));
        }
    }
}
