using System.Globalization;
using Taloran.Client.App;

namespace Taloran.Client.Metagame.Cache;

/// <summary>How a rival's chance of winning changes: it alternates from battle to battle, or rises steadily until the end of the season.</summary>
internal enum VictoryChanceProfile
{
    Alternating = 0,
    Linear = 1,
}

/// <summary>The player, or a simulated rival. Rivals are stored on this device and catch up on their battles at each update.</summary>
internal sealed class LeagueMember
{
    public const int SecondsInDay = 86400;

    private const int MaxNameLength = 13;
    private const string NameKey = "botName";
    private const string ProfileKey = "botVictoryChanceProfile";
    private const string MatchesPerDayKey = "botMatchesPerDay";
    private const string LocaleKey = "botLocale";
    private const string WinsKey = "botWins";
    private const string MatchesPlayedKey = "botMatchesPlayed";

    private readonly Func<string> _name;
    private readonly VictoryChanceProfile _profile;
    private readonly int _matchesPerDay;
    private int _matchesPlayed;

    /// <summary>Creates the player.</summary>
    public LeagueMember(Func<string> name, string id, string locale) => (_name, Id, Locale) = (name, id, locale);

    /// <summary>Creates a rival. Stored values take precedence over the given ones.</summary>
    public LeagueMember(string name, int number, VictoryChanceProfile profile, int matchesPerDay, string locale)
    {
        Id = number.ToString(CultureInfo.InvariantCulture);
        name = AccountPrefs.GetString(NameKey + Id, name[..Math.Min(name.Length, MaxNameLength)]);
        _name = () => name;
        _profile = (VictoryChanceProfile)AccountPrefs.GetInt(ProfileKey + Id, (int)profile);
        _matchesPerDay = AccountPrefs.GetInt(MatchesPerDayKey + Id, matchesPerDay);
        Locale = AccountPrefs.GetString(LocaleKey + Id, locale);
        Wins = AccountPrefs.GetInt(WinsKey + Id);
        _matchesPlayed = AccountPrefs.GetInt(MatchesPlayedKey + Id);
        AccountPrefs.SetString(NameKey + Id, name);
        AccountPrefs.SetInt(ProfileKey + Id, (int)_profile);
        AccountPrefs.SetString(LocaleKey + Id, Locale);
        // Stores a new value for the next start of the game so that a rival does not play the same number of battles every day.
        AccountPrefs.SetInt(MatchesPerDayKey + Id, matchesPerDay);
    }

    public string Id { get; }

    public string Name => _name();

    public string Locale { get; }

    public int Wins { get; set; }

    /// <summary>Deletes all stored rivals.</summary>
    public static void Clear(int count)
    {
        foreach (var key in (string[])[NameKey, ProfileKey, MatchesPerDayKey, LocaleKey, WinsKey, MatchesPlayedKey])
        {
            for (var id = 1; id <= count; id++)
                AccountPrefs.DeleteKey(key + id.ToString(CultureInfo.InvariantCulture));
        }
    }

    /// <summary>Simulates the battles that a rival has fought until the given time of the season.</summary>
    public void ProcessLeagueMember(int elapsedSeconds, int daysInSeason, Random random)
    {
        if (_matchesPerDay == 0)
            return;
        var before = _matchesPlayed;
        var tick = (int)((float)SecondsInDay / _matchesPerDay);
        for (var time = 0; time <= elapsedSeconds; time += tick)
        {
            var played = (int)((float)_matchesPerDay / SecondsInDay * time);
            if (played <= _matchesPlayed)
                continue;
            _matchesPlayed = played;
            if (random.NextSingle() < GetVictoryChance(played, daysInSeason))
                Wins++;
        }
        if (_matchesPlayed == before)
            return;
        AccountPrefs.SetInt(WinsKey + Id, Wins);
        AccountPrefs.SetInt(MatchesPlayedKey + Id, _matchesPlayed);
    }

    private float GetVictoryChance(int match, int daysInSeason) =>
        _profile == VictoryChanceProfile.Linear ? ((float)match / (_matchesPerDay * daysInSeason) * 0.75f) + 0.25f
        : match % 2 == 1 ? 0.8f
        : 0.2f;
}
