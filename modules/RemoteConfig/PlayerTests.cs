using System.Collections.Specialized;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Engine.Loop;
using Engine.Services;
using Newtonsoft.Json;

namespace Qel.Modules;

/// <summary>An A/B test, with the variant for this player.</summary>
public sealed record PlayerTest
{
    public string Name { get; init; } = "";

    /// <summary>The group of players who get the same variant.</summary>
    public string? Group { get; init; }

    /// <summary>Increases when a test starts again. Negative if the player does not take part.</summary>
    public int Version { get; init; }

    public string? State { get; init; }

    /// <summary>Whether to report the player's participation to the A/B testing service.</summary>
    public bool IsDessikExperiment { get; init; }

    [JsonIgnore]
    public bool IsFinished => State == "finished";

    /// <summary>Whether to report that the player takes part.</summary>
    [JsonIgnore]
    public bool IsTrackable => State != "noanalytics" && !IsFinished && Version > 0;

    [JsonIgnore]
    public string FormattedGroup => string.IsNullOrEmpty(Group) ? "(undef)" : Group;

    /// <summary>Returns a copy of the test in which the player does not take part.</summary>
    public PlayerTest Burn() => this with { Version = -Math.Abs(Version) };

    public override string ToString() => $"{Name}:{Version}={FormattedGroup}";
}

/// <summary>Stores a player's tests in a second place, for example in their account.</summary>
public interface ITestSerializer
{
    void Save(IReadOnlyList<PlayerTest> tests);

    IReadOnlyList<PlayerTest> Load();

    /// <summary>Called if the tests on this device were unreadable.</summary>
    void Clear()
    {
        // Keeps the tests by default because only the copy on this device was unreadable.
    }
}

/// <summary>Takes part in the A/B tests that a server's document offers, and reports to the server which tests this device knows.</summary>
/// <param name="log">Reports that the player takes part in a test. Called once for each version and group of a test.</param>
public sealed class PlayerTests(EngineHost host, RemoteDocument document, Action<string, IReadOnlyDictionary<string, object?>> log)
{
    private const string KnownKey = "ABTest.KnowTests";
    private const string OptOutKey = "Qel.ABTests.DisableTestsForUser";
    private const string SavedKey = "Qel.ABTests.DefaultSerializer.LastSavedHash";
    private const string LogKey = "ABTestLogEvent";
    private const string Attribution = "ABTestAttribution";

    private ITestSerializer? _saver;

    /// <summary>Raised when a new document offers tests. The argument contains all tests that this device knows.</summary>
    public event Action<IReadOnlyList<PlayerTest>>? Updated;

    /// <summary>The tests that the server currently offers.</summary>
    public IReadOnlyList<PlayerTest> Offered => document.Get<Offer>("QelABTests").Tests;

    private bool JoinsNewTests => !host.Preferences.Has(OptOutKey);

    /// <summary>From now on, applies the tests that each new document offers.</summary>
    public void Start()
    {
        document.Changed += ApplyOffer;
        UpdateRemoteConfig(Load(), forceUpdate: false);
    }

    public void DisableNewTests() => host.Preferences.Set(OptOutKey, 1);

    public void ResetDisableNewTests() => host.Preferences.Delete(OptOutKey);

    /// <summary>
    /// Also stores the tests in a second place, such as the player's account. If the tests there differ from those that this device last
    /// saved, sends them to the server and downloads the document again.
    /// </summary>
    public void RegisterTestSaver(ITestSerializer saver)
    {
        _saver = saver;
        var tests = new Func<IReadOnlyList<PlayerTest>?>(saver.Load).Ask(null);
        if (tests == null || CalculateHash(tests) == host.Preferences.Get(SavedKey, 0))
            return;
        UpdateRemoteConfig(tests, forceUpdate: true);
    }

    /// <summary>Records that the player does not take part in a test, even if the test is not known yet.</summary>
    public void DisableSpecificTest(string name)
    {
        var tests = Load();
        var index = tests.FindIndex(t => t.Name == name);
        if (index < 0)
            tests.Add(new PlayerTest { Name = name, Version = -1 });
        else
            tests[index] = tests[index].Burn();
        Save(tests);
    }

    private void ApplyOffer()
    {
        if (Offered.Count == 0)
            return;
        var tests = Load();
        var declined = false;
        foreach (var offered in Offered)
        {
            var index = tests.FindIndex(t => t.Name == offered.Name);
            if (index >= 0)
                tests[index] = offered;
            else
                tests.Add(JoinsNewTests ? offered : offered.Burn());
            declined |= index < 0 && !JoinsNewTests;
        }
        Save(tests);
        UpdateAnalytics(tests);
        Updated.Raise(tests);
        // If the player does not join a new test, downloads the document again, because the current one assumes that they do.
        UpdateRemoteConfig(tests, forceUpdate: declined);
    }

    /// <summary>Reports that the player takes part, once for each version and group of a test.</summary>
    public void UpdateAnalytics(IEnumerable<PlayerTest> tests)
    {
        foreach (var test in tests.Where(static t => t.IsTrackable))
            Report(test);
    }

    /// <summary>Adds the unfinished tests to the parameters that the server receives.</summary>
    /// <param name="forceUpdate">Whether to download the document again because it depends on the tests.</param>
    public void UpdateRemoteConfig(IEnumerable<PlayerTest> tests, bool forceUpdate)
    {
        var parameters = new NameValueCollection();
        foreach (var test in tests.Where(static t => !t.IsFinished))
            parameters.Add($"abt[{test.Name}]", test.Version.ToString(CultureInfo.InvariantCulture));
        document.AddCustomParameters(parameters);
        if (forceUpdate)
            document.ForceUpdate();
    }

    private void Report(PlayerTest test)
    {
        var key = $"{LogKey}{Attribution}{test.Name}{test.Version}{test.FormattedGroup}";
        if (host.Preferences.Has(key))
            return;
        host.Preferences.Set(key, 1);
        log(Attribution, new Dictionary<string, object?> { ["name"] = test.Name, ["version"] = test.Version, ["group"] = test.FormattedGroup });
    }

    private void Save(List<PlayerTest> tests)
    {
        host.Preferences.Set(KnownKey, Convert.ToBase64String(Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(tests))));
        host.Raise(_saver == null ? null : SaveElsewhere, _saver);
        host.Preferences.Save();

        void SaveElsewhere()
        {
            _saver.Save(tests);
            host.Preferences.Set(SavedKey, CalculateHash(tests));
        }
    }

    /// <summary>Returns a hash that is stable across runs of the program, or 0 if there are no tests.</summary>
    public static int CalculateHash(IEnumerable<PlayerTest> tests)
    {
        var text = string.Concat(tests.OrderBy(static t => t.Name, StringComparer.Ordinal));
        return text.Length == 0 ? 0 : BitConverter.ToInt32(SHA256.HashData(Encoding.UTF8.GetBytes(text)));
    }

    private List<PlayerTest> Load()
    {
        try
        {
            return TolerantReader.Read<List<PlayerTest>>(Encoding.UTF8.GetString(Convert.FromBase64String(host.Preferences.Get(KnownKey)))) ?? [];
        }
        catch (Exception error) when (error is JsonException or FormatException)
        {
            host.Preferences.Delete(KnownKey);
            host.Raise(_saver == null ? null : _saver.Clear, _saver);
            return [];
        }
    }

    private sealed class Offer
    {
        public PlayerTest[] Tests { get; init; } = [];
    }
}
