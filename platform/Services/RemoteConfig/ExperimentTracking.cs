/*
 * Connects the player's A/B tests with the experiments service. Join creates the tests, subscribes
 * to their updates, starts them and registers the optional saver. Each update posts the names of
 * the joined Dessik experiments as JSON, through the game's callback if there is one and otherwise
 * over the platform's network code.
 */
using System.Text;
using Engine;
using Engine.Loop;
using Newtonsoft.Json;
using Orvalis.Platform.Networking;
using Qel.Modules;

namespace Orvalis.Platform;

/// <summary>Reports the player's experiments to the A/B testing service.</summary>
internal static class ExperimentTracking
{
    private const string Path = "/api/v1/experiments/trackings";

    /// <summary>Lets the player join the tests in the remote settings.</summary>
    public static PlayerTests Join(EngineHost host, RemoteDocument document, ABTestOptions options)
    {
        var post = options.CustomDessikTrackingCallback ?? (static (url, path, data) => SecureNetworking.Post(url, path, null, null, data).Detach());
        // Log uses this variable and is passed to the constructor, so the compiler requires a
        // value first. The real one is in place before Start.
        PlayerTests tests = null!;
        tests = new PlayerTests(host, document, Log);
        // Subscribed before Start so that an update raised during the start is posted too.
        tests.Updated += joined => Post(post, document.Get<Tracking>("DessikTracking").TrackingValue, joined);
        tests.Start();
        if (options.CustomTestSerializer is { } saver)
            tests.RegisterTestSaver(saver);
        return tests;

        void Log(string name, IReadOnlyDictionary<string, object?> details)
        {
            var tracking = document.Get<Tracking>("DessikTracking");
            // Adds the tracking value only for a Dessik experiment on offer, and to a copy, so the
            // caller's dictionary stays unchanged.
            if (tracking.TrackingKey.Length > 0 && tests.Offered.Any(test => test.IsDessikExperiment && test.Name == (string?)details["name"]))
                details = new Dictionary<string, object?>(details) { [tracking.TrackingKey] = tracking.TrackingValue };
            options.CustomLogger.Raise(name, details);
        }
    }

    private static void Post(DessikTrackingPost post, string tracking, IReadOnlyList<PlayerTest> tests)
    {
        // Of a Dessik test A and another test B, only A is sent; if none remain, nothing is
        // posted.
        string[] experiments = [.. tests.Where(static t => t.IsDessikExperiment).Select(static t => t.Name)];
        if (tracking.Length == 0 || experiments.Length == 0)
            return;
        var body = JsonConvert.SerializeObject(new { tracking_id = tracking, experiment_slugs = experiments });
        post($"https://{PlatformServiceHosts.ExperimentsHost}", Path, Encoding.UTF8.GetBytes(body));
    }

    private sealed class Tracking
    {
        /// <summary>
        /// The key of <see cref="TrackingValue"/> in reports to the game's own logger. If it is empty, the reports omit the value.
        /// </summary>
        public string TrackingKey { get; init; } = "";

        public string TrackingValue { get; init; } = "";
    }
}
