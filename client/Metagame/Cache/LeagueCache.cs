using System.Globalization;
using Engine;
using Qel;
using Taloran.Client.App;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Cache;

/// <summary>
/// A simulated league of the player and 99 invented rivals, which lives on this device alone. It lasts for seasons of
/// four days; the victories in them count. It raises no event: who shows it computes it first.
/// </summary>
public sealed class LeagueCache(PlayerCache playerCache) : MetagameCache
{
    private const string LastSeenPosition = "playerLastSeenPosition";
    private const string LastPlayedSeason = "lastPlayedSeason";
    private const string FirstSeasonTime = "firstSeasonStart";
    private const string PrizeToClaim = "HasLeaguePrizeToClaim";
    private const string WinsAtStartOfSeason = "playerWinsStartOfSeason";
    private const int SeasonDuration = LeagueRules.SecondsInSeason;
    private const int NumberOfRivals = 99;
    private const int LastPrizePosition = 20;

    // Two of them occur twice as often as the others.
    private static readonly string[] FakeLocales =
        ["nl", "eg", "mx", "dk", "ie", "th", "nz", "se", "it", "es", "ru", "id", "it", "sg", "au", "vn", "es", "br", "ca"];

    private readonly EngineHost _host = EngineHost.Current!;
    private List<LeagueMember> _leagueMembers = [];
    private Ranking? _leagueRanking;

    /// <summary>The members in order, or null before the first computation.</summary>
    public Ranking.Types.Member[]? LeagueRanking => _leagueRanking == null ? null : [.. _leagueRanking.Ranking_];

    public Ranking.Types.Member? PlayerInLeague => _leagueRanking?.Ranking_.FirstOrDefault(member => member.Id == playerCache.PublicId);

    /// <summary>The season that runs now, from 1.</summary>
    public int CurrentSeason => (int)(SecondsSinceStart / SeasonDuration) + 1;

    public TimeSpan TimeLeftInSeason => TimeSpan.FromSeconds(SeasonDuration - (SecondsSinceStart % SeasonDuration));

    /// <summary>The player's place, from 1; -1 before the first computation.</summary>
    public int CurrentPositionInLeague => PlayerInLeague?.Rank ?? -1;

    /// <summary>The place in which the player saw themselves last in this season; -1 for none.</summary>
    public static int LastSavedPosition => EnvPlayerPrefs.GetInt(LastSeenPosition, -1);

    /// <summary>The place for which a prize waits; -1 for none.</summary>
    public static int GetPrizePosition => EnvPlayerPrefs.GetInt(PrizeToClaim, -1);

    private long SecondsSinceStart
    {
        get
        {
            var start = Remember(FirstSeasonTime, () => int.CreateSaturating(Now - _host.PickRandom.Next(LeagueRules.MaxHeadStart)));
            // Clock sanity: the season that was played last began now at the latest, or it would end in years after a day with a wrong clock.
            var seasonsBefore = Math.Max(0, EnvPlayerPrefs.GetInt(LastPlayedSeason) - 1) * (long)SeasonDuration;
            var latest = int.CreateSaturating(Waits.Limit(start + seasonsBefore, Now, 0) - seasonsBefore);
            if (latest < start)
                EnvPlayerPrefs.SetInt(FirstSeasonTime, latest);
            return Now - latest;
        }
    }

    private static long Now => AppDateTime.UtcNow.ToEpoch();

    /// <summary>The kind of chest that a place wins.</summary>
    public static string GetPrize(int position) => LeagueRules.GetPrize(position);

    public static void ClearPrize()
    {
        EnvPlayerPrefs.DeleteKey(PrizeToClaim);
        EnvPlayerPrefs.Save();
    }

    /// <summary>Computes who stands where now. After the end of a season that is a new league.</summary>
    public void UpdateLeagueRanking()
    {
        if (Remember(LastPlayedSeason, () => CurrentSeason) != CurrentSeason)
            ChangeSeason();
        RankMembers();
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
        EnvPlayerPrefs.Save();
    }

    /// <summary>Remembers that the player has seen where they stand.</summary>
    public void SaveCurrentSeenPosition()
    {
        EnvPlayerPrefs.SetInt(LastSeenPosition, CurrentPositionInLeague);
        EnvPlayerPrefs.Save();
    }

    private static int Remember(string key, Func<int> first)
    {
        if (!EnvPlayerPrefs.HasKey(key))
        {
            EnvPlayerPrefs.SetInt(key, first());
            EnvPlayerPrefs.Save();
        }
        return EnvPlayerPrefs.GetInt(key);
    }

    private string WinsAtStart() => WinsAtStartOfSeason + CurrentSeason.ToString(CultureInfo.InvariantCulture);

    private void ChangeSeason()
    {
        // Ranked by all victories that the player ever had: none are taken off yet in the new season.
        RankMembers();
        var position = _leagueMembers.FindIndex(member => member.Id == playerCache.PublicId) + 1;
        if (position <= LastPrizePosition)
        {
            EnvPlayerPrefs.SetInt(PrizeToClaim, position);
            Analytics.GotPrizeInLeague(position);
        }
        EnvPlayerPrefs.SetInt(LastSeenPosition, -1);
        EnvPlayerPrefs.SetInt(WinsAtStart(), playerCache.Victories);
        EnvPlayerPrefs.SetInt(LastPlayedSeason, CurrentSeason);
        LeagueMember.Clear(NumberOfRivals);
        _leagueMembers = [];
    }

    private void RankMembers()
    {
        if (_leagueMembers.Count == 0)
            FillMembers();
        var second = SeasonDuration - (int)TimeLeftInSeason.TotalSeconds;
        foreach (var member in _leagueMembers)
        {
            if (member.Id == playerCache.PublicId)
                member.Wins = playerCache.Victories - EnvPlayerPrefs.GetInt(WinsAtStart());
            else
                member.ProcessLeagueMember(second, LeagueRules.DaysInSeason, _host.PickRandom);
        }
        _leagueMembers = [.. _leagueMembers.OrderByDescending(static member => member.Wins)];
    }

    private void FillMembers()
    {
        var random = _host.PickRandom;
        var names = _host.Resources.ReadText("league/nicknames")?.Split('\n', StringSplitOptions.RemoveEmptyEntries)
            ?? throw new FileNotFoundException("The league has no names for its members.");
        _leagueMembers.Add(new LeagueMember(() => playerCache.Name, playerCache.PublicId, playerCache.Locale));
        // A few play far more than the rest.
        var top = random.Next(2, 10);
        for (var i = 1; i <= NumberOfRivals; i++)
        {
            var matchesPerDay = i < top ? random.Next(15, 40) : random.Next(10);
            var profile = random.Next(2) == 0 ? VictoryChanceProfile.Alternating : VictoryChanceProfile.Linear;
            _leagueMembers.Add(new LeagueMember(names.RandomElement()!, i, profile, matchesPerDay, FakeLocales.RandomElement()!));
        }
    }
}
