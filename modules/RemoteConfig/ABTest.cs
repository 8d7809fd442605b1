using Engine;
using Engine.Services;

namespace Qel.Modules;

/// <summary>The A/B tests of the current host's player.</summary>
public static class ABTest
{
    private static PlayerTests? Own => EngineHost.Current?.Service<Slot<PlayerTests>>().Value;

    public static void Initialize()
    {
        if (Own != null || RemoteConfig.Instance is not { } config)
            return;
        var tests = new PlayerTests(config.Host, RemoteConfig.Document, static (name, parameters) => Analytics.LogEvent(name, parameters));
        config.Host.Service<Slot<PlayerTests>>().Value = tests;
        tests.Start();
    }

    public static IReadOnlyList<PlayerTest> GetTests() => Own?.Offered ?? [];

    /// <summary>Keeps the player out of all tests that begin from now on.</summary>
    public static void DisableNewTests() => Own?.DisableNewTests();

    public static void ResetDisableNewTests() => Own?.ResetDisableNewTests();

    public static void RegisterTestSaver(ITestSerializer saver) => Own?.RegisterTestSaver(saver);

    public static void DisableSpecificTest(string testName) => Own?.DisableSpecificTest(testName);

    /// <inheritdoc cref="PlayerTests.CalculateHash"/>
    public static int CalculateHash(IEnumerable<PlayerTest> tests) => PlayerTests.CalculateHash(tests);

    /// <inheritdoc cref="PlayerTests.UpdateRemoteConfig"/>
    public static void UpdateRemoteConfig(IEnumerable<PlayerTest> tests, bool forceUpdate) => Own?.UpdateRemoteConfig(tests, forceUpdate);

    /// <inheritdoc cref="PlayerTests.UpdateAnalytics"/>
    public static void UpdateAnalytics(IEnumerable<PlayerTest> tests) => Own?.UpdateAnalytics(tests);
}
