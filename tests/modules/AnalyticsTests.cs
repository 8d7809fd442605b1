/*
 * Tests analytics events, timing metrics, message conversion and GDPR consent inside a game that
 * runs on a TestDevice. Game code is called through the device's Run and Evaluate, time passes
 * through Wait, and Restart shows what outlives a session. A Recorder registered as a logger turns
 * events into short strings, which the tests compare in order.
 */
using Engine;
using Google.Protobuf.WellKnownTypes;

namespace Qel.Modules.Tests;

public sealed class AnalyticsTests : IDisposable
{
    private readonly TestDevice _device = new();

    public void Dispose() => _device.Dispose();

    [Fact]
    public void Analytics_logger_receives_events_until_it_is_removed()
    {
        var recorder = new Recorder();
        _device.StartGame(() =>
        {
            // Registering in the start callback is early enough to receive the AppUpdate event.
            // The second logger stays registered when the first one is removed.
            Analytics.AddLogger(recorder);
            Analytics.AddLogger(new Recorder());
        });
        _device.Run(() =>
        {
            Analytics.LogEvent("shot", new Dictionary<string, object?> { ["arrows"] = 1, ["target"] = null });
            Analytics.SendEvent("nothing");
            Analytics.RemoveLogger(recorder);
            Analytics.SendEvent("unheard");
        });

        // The first start counts as an update from an empty version.
        Assert.Equal(["AppUpdate OldVersion=", "shot arrows=1", "nothing "], recorder.Events);

        recorder.Events.Clear();
        // Loggers added by hand must not survive a restart.
        _device.Restart();
        Assert.Empty(recorder.Events);
    }

    [Fact]
    public void Analytics_works_even_if_one_of_its_loggers_cannot_be_created()
    {
        var recorder = new Recorder();
        // The factories have to be set before the game starts. The first one throws, so the test
        // shows that the loggers after it are still created and that the failure is written to
        // events.log.
        _device.Host.Service<ModuleSettings>().AnalyticsLoggers = new Dictionary<string, Func<IAnalyticsLogger>>
        {
            ["broken"] = static () => throw new InvalidOperationException("no key"),
            ["recorder"] = () => recorder,
            ["console"] = static () => new ConsoleAnalyticsLogger(),
        };
        _device.StartGame();
        Assert.Equal(["AppUpdate OldVersion="], recorder.Events);
        Assert.Contains("[ConsoleAnalyticsLogger] LogEvent eventId:AppUpdate oneTime:False\nparameters: OldVersion: \n", _device.LogEntries);
        Assert.Contains("faildToInstantiate", File.ReadAllText(Path.Combine(_device.Folder, "events.log")));
    }

    [Fact]
    public void Matchmaking_time_is_reported_once_despite_repeated_start_and_end_calls()
    {
        var recorder = new Recorder();
        _device.StartGame(() => Analytics.AddLogger(recorder));
        // Drops the events of the start, so that only the metrics remain to be compared.
        recorder.Events.Clear();
        var quality = _device.Evaluate(static () => GameQualityAnalytics.Instance)!;
        _device.Wait(1);
        _device.Run(quality.EndStartupLoading);
        // Nothing has been started yet, so this call must not report anything.
        _device.Run(quality.EndMatchmaking);
        _device.Run(quality.StartMatchmaking);
        _device.Wait(2.0019, frame: 3);
        // The second start must not reset the clock: the time counts from the first one, and
        // 2001.9 ms is cut to 2001.
        _device.Run(quality.StartMatchmaking);
        _device.Run(quality.CancelMatchmaking);
        // The cancellation has already reported and closed the measurement, so this end stays
        // silent. A cancelled custom metric, unlike cancelled matchmaking, reports nothing at all.
        _device.Run(quality.EndMatchmaking);
        _device.Run(() => quality.StartCustomMetric("Shop"));
        _device.Run(() => quality.CancelCustomMetric("Shop"));

        Assert.Equal(["QelMonitor_Startup elapsedTime=1000", "QelMonitor_MatchmakeCancel elapsedTime=2001"], recorder.Events);
    }

    [Fact]
    public void Protobuf_messages_are_converted_to_analytics_parameters()
    {
        var message = new Google.Protobuf.WellKnownTypes.Type
        {
            Name = "abc",
            Fields = { new Field { Number = 5, Name = "x", Kind = Field.Types.Kind.TypeBool } },
            Oneofs = { "a", "b" },
            SourceContext = new SourceContext(),
            Syntax = Syntax.Proto3,
        };
        Assert.Equal("google.protobuf.Type", ProtobufVeltoParser.GetProtoName(message));
        // Keys are the field names of the proto definition, and fields that are not set are
        // missing. Strings and enum names appear bare, while lists and nested messages become
        // JSON.
        Assert.Equal(
            ["name=abc", """fields=[{"kind":"TYPE_BOOL","number":5,"name":"x"}]""", """oneofs=["a","b"]""", "source_context={}", "syntax=SYNTAX_PROTO3"],
            ProtobufVeltoParser.ToStringMap(message).Select(static p => $"{p.Key}={p.Value}"));
        Assert.Empty(ProtobufVeltoParser.ToStringMap(null));
    }

    [Fact]
    public void GDPR_consent_is_not_requested_again_after_it_is_granted()
    {
        _device.StartGame();
        var statuses = new List<GDPRHelper.GDPRConsentStatus>();
        var isRequested = _device.Evaluate(static () => GDPRHelper.ShouldAskForConsent());
        // The expected answer depends on the region of the machine, so the test compares the two
        // methods instead of a fixed value.
        Assert.Equal(_device.Evaluate(static () => GDPRHelper.UserIsInGDPRCountry()), isRequested);
        _device.Run(() =>
        {
            GDPRHelper.OnConsentResolvedAction += statuses.Add;
            GDPRHelper.GrantConsent();
        });
        _device.Wait(1);
        Assert.Equal([GDPRHelper.GDPRConsentStatus.ConsentGranted], statuses);

        // The granted status has to be stored on the device to be found after the restart.
        _device.Restart();
        Assert.False(_device.Evaluate(static () => GDPRHelper.ShouldAskForConsent()));
        Assert.Equal(GDPRHelper.GDPRConsentStatus.ConsentGranted, _device.Evaluate(static () => GDPRHelper.GetCurrentConsentStatus()));
    }

    /// <summary>
    /// RE is Réunion, a French region overseas where EU law applies. 419 is the UN code for Latin
    /// America, which names no single country, and consent is requested there too.
    /// </summary>
    [Theory]
    [InlineData("fr_RE", true)]
    [InlineData("es_419", true)]
    [InlineData("en_US", false)]
    public void GDPR_consent_is_requested_where_the_law_may_require_it(string locale, bool isRequested)
    {
        if (OperatingSystem.IsWindows())
            return;
        // The order counts: the locale is set first, then the region is updated from it, and only
        // then does the game start.
        Environment.SetEnvironmentVariable("LC_ALL", locale);
        Region.UpdateInfo();
        _device.StartGame();

        Assert.Equal(isRequested, _device.Evaluate(static () => GDPRHelper.ShouldAskForConsent()));
    }

    private sealed class Recorder : IAnalyticsLogger
    {
        public List<string> Events { get; } = [];

        /// <summary>
        /// Ignores oneTime, so the tests that use this logger do not check that flag.
        /// </summary>
        public void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime) =>
            Events.Add($"{eventId} {string.Join(',', parameters.Select(static p => $"{p.Key}={p.Value}"))}");
    }
}
