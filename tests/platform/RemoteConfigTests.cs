/*
 * Runs a platform with analytics, remote configuration and A/B testing against canned responses,
 * then follows one configuration response to its effects: the tracking posted to the experiment
 * service, the calls to the custom logger and the tests on offer. A second world leaves out remote
 * configuration and checks that no request for it is made.
 */
using System.Text;

namespace Orvalis.Platform.Tests;

public sealed class RemoteConfigTests
{
    [Fact]
    public void Only_AB_tests_marked_as_experiments_are_sent_to_the_experiment_service()
    {
        using var world = new TestWorld();
        world.Respond("/config", static _ => new
        {
            QelABTests = new { tests = new object[] { new { name = "hills", version = 1, isDessikExperiment = true }, new { name = "fords", version = 1 } } },
            DessikTracking = new { trackingKey = "tracking", trackingValue = "t-17" },
        });
        var joined = new List<string>();
        var options = new ABTestOptions(CustomLogger: (name, about) => joined.Add($"{name}: {string.Join(", ", about.Values)}"));
        world.Build(builder => builder.WithAnalytics("taloran").WithRemoteConfig().WithABTest(options));
        world.Host.Advance(0.1);
        world.Host.Advance(0.1);

        var query = world.Requests.Single(static r => r.Address.AbsolutePath == "/config").Address.Query;
        Assert.Contains("&project_id=brambletaloran&project_environment=", query);
        var posted = world.Requests.Single(static r => r.Address.AbsolutePath == "/api/v1/experiments/trackings");
        // Both tests are offered, but just "hills" has isDessikExperiment set, so "fords" is
        // missing from the slugs. The tracking ID is the trackingValue of the response.
        Assert.Equal("""{"tracking_id":"t-17","experiment_slugs":["hills"]}""", Encoding.UTF8.GetString(posted.Body));
        // The logger hears of both tests. The tracking ID is a fourth value that "fords" lacks.
        Assert.Equal(["ABTestAttribution: hills, 1, (undef), t-17", "ABTestAttribution: fords, 1, (undef)"], joined);
        Assert.Equal(2, OrvalisPlatform.Shared(world.Host)!.Find<Qel.Modules.PlayerTests>()!.Offered.Count);

        // Without the remote configuration service, there are no A/B tests, so the game does not request them.
        using var withoutRemoteConfig = new TestWorld();
        withoutRemoteConfig.Build(static builder => builder.WithABTest());
        withoutRemoteConfig.Host.Advance(0.1);
        withoutRemoteConfig.Host.Advance(0.1);
        Assert.DoesNotContain(withoutRemoteConfig.Requests, static r => r.Address.AbsolutePath == "/config");
    }
}
