/*
 * Forwards static calls to the `PlayerTests` object held in a slot of the current host.
 * `Initialize` must run first: until then, calls that need this object do nothing and `GetTests`
 * returns an empty list.
 */
using Engine;
using Engine.Services;

namespace Qel.Modules;

/// <summary>The A/B tests of the current host's player.</summary>
public static class ABTest
{
    private static PlayerTests? HostTests => EngineHost.Current?.Service<Slot<PlayerTests>>().Value;

    public static void Initialize()
    {
        // Reading `RemoteConfig.Instance` creates that component if needed; it is null without a
        // host or during exit. A repeated call stops here, so `Start` subscribes to document
        // changes once per host.
        if (HostTests != null || RemoteConfig.Instance is not { } config)
            return;
        var tests = new PlayerTests(config.Host, RemoteConfig.Document, static (name, parameters) => Analytics.LogEvent(name, parameters));
        config.Host.Service<Slot<PlayerTests>>().Value = tests;
        tests.Start();
    }

    public static IReadOnlyList<PlayerTest> GetTests() => HostTests?.Offered ?? [];

    /// <summary>Excludes the player from all tests that this device does not know yet.</summary>
    public static void DisableNewTests() => HostTests?.DisableNewTests();

    /// <summary>
    /// Lets later offers add new tests normally; stored negative versions stay unchanged here.
    /// </summary>
    public static void ResetDisableNewTests() => HostTests?.ResetDisableNewTests();

    /// <summary>
    /// A saver passed before `Initialize` is dropped, not remembered.
    /// </summary>
    public static void RegisterTestSaver(ITestSerializer saver) => HostTests?.RegisterTestSaver(saver);

    /// <summary>
    /// Stored version 3 becomes -3; an unknown name is stored with -1.
    /// </summary>
    public static void DisableSpecificTest(string testName) => HostTests?.DisableSpecificTest(testName);

    /// <inheritdoc cref="PlayerTests.CalculateHash"/>
    public static int CalculateHash(IEnumerable<PlayerTest> tests) => PlayerTests.CalculateHash(tests);

    /// <inheritdoc cref="PlayerTests.UpdateRemoteConfig"/>
    public static void UpdateRemoteConfig(IEnumerable<PlayerTest> tests, bool forceUpdate) => HostTests?.UpdateRemoteConfig(tests, forceUpdate);

    /// <inheritdoc cref="PlayerTests.UpdateAnalytics"/>
    public static void UpdateAnalytics(IEnumerable<PlayerTest> tests) => HostTests?.UpdateAnalytics(tests);
}
