using System.Text;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.ApplicationEvents;

namespace Orvalis.Platform.Tests;

public sealed class TelemetryTests : IDisposable
{
    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Metrics_upload_only_contains_changes_since_the_previous_upload()
    {
        var metrics = Start(samplingRate: 1);
        var counter = metrics.CreateCounter("moves", "Moves of pieces", "");
        var histogram = metrics.CreateHistogram("Waiting Time", unit: "ms", explicitBounds: [10, 5]);
        metrics.CreateGauge("depth").Set(7);
        metrics.CreateGauge("depth").Set(4);
        counter.Add(2, ("Mood", "Very Good"));
        counter.Add(3, ("Mood", "Very Good"));
        foreach (var value in new[] { 5, 7, 10, 11 })
            histogram.Observe(value);

        var first = Upload();
        Assert.Equal("brambletaloran:production", (string?)first.SelectToken("resourceMetrics[0].resource.attributes[0].value.stringValue"));
        var sum = Find(first, "moves")["sum"]!;
        Assert.Equal((1, true), ((int)sum["aggregationTemporality"]!, (bool)sum["isMonotonic"]!));
        var point = Assert.Single(sum["dataPoints"]!);
        Assert.Equal(5, (int)point["asDouble"]!);
        Assert.Equal(JTokenType.Integer, point["timeUnixNano"]!.Type);
        Assert.Contains(point["attributes"]!, tag => ((string?)tag["key"], (string?)tag["value"]!["stringValue"]) == ("mood", "very_good"));
        Assert.Equal(4, (int)Find(first, "depth").SelectToken("gauge.dataPoints[0].asDouble")!);
        var waits = Find(first, "waiting_time_ms").SelectToken("histogram.dataPoints[0]")!;
        Assert.Equal([1, 2, 1], waits["bucketCounts"]!.Values<int>());
        Assert.Equal((5, 11, 4, 33), ((double)waits["min"]!, (double)waits["max"]!, (int)waits["count"]!, (double)waits["sum"]!));

        counter.Add(1);
        var second = Upload();
        Assert.Equal(1, (int)Find(second, "moves").SelectToken("sum.dataPoints[0].asDouble")!);
        Assert.Null(second.SelectToken("$..metrics[?(@.name == 'depth')]"));
    }

    [Fact]
    public void Metrics_counter_is_exact_even_if_many_threads_use_it()
    {
        var counter = Start(samplingRate: 1).CreateCounter("moves");
        var total = 0;
        Parallel.For(0, 8, worker =>
        {
            for (var i = 0; i < 5000; i++)
                counter.Add(1);
            if (worker % 2 == 0)
                Collect();
        });
        Collect();

        Assert.Equal(40_000, total);

        void Collect()
        {
            var metric = ((Telemetry.IInstrument)counter).Collect()?.Sum;
            Interlocked.Add(ref total, metric?.DataPoints.Sum(point => point.AsDouble) ?? 0);
        }
    }

    [Fact]
    public void Metric_cannot_reuse_the_name_of_another_type_or_a_reserved_tag()
    {
        var metrics = Start(samplingRate: 0);

        Assert.Same(metrics.CreateCounter("moves"), metrics.CreateCounter("moves"));
        Assert.Contains("DeltaAggregationGauge", Assert.Throws<ArgumentException>(() => metrics.CreateGauge("moves")).Message);
        Assert.Contains("`platform`", Assert.Throws<ArgumentException>(() => metrics.CreateCounter("x", tags: [new("platform", "mine")])).Message);
    }

    [Fact]
    public void Metrics_are_not_uploaded_if_the_sampling_rate_is_invalid()
    {
        Start(samplingRate: double.NaN).CreateCounter("moves").Add(1);
        _world.Clock.Advance(TimeSpan.FromMinutes(1));
        _world.Host.Application.SetPaused(true);
        Assert.Empty(_world.Requests);
    }

    [Fact]
    public void Telemetry_names_the_fields_that_differ_between_two_player_identities()
    {
        Start(samplingRate: 1);
        var platform = OrvalisPlatform.Shared(_world.Host)!;
        new IdentificationAlternateInstrumentation(platform.Telemetry, platform.Identification, platform.Identification).CheckFieldMismatch();
        platform.Find<IdentificationAlternateInstrumentation>()!.CheckFieldMismatch();

        var upload = Upload();
        var comparisons = Find(upload, "identification.refactor_migration_comparison")
            .SelectTokens("$..dataPoints[*].attributes[?(@.key == 'is_matching')]..stringValue");
        Assert.Equal(["true", "false"], comparisons.Select(static value => (string)value!));
        var fields = Find(upload, "identification.refactor_migration_mismatching_field")
            .SelectTokens("$..dataPoints[*].attributes[?(@.key == 'field')]..stringValue")
            .Select(static value => (string)value!).ToArray();
        Assert.Contains("player", fields);
        Assert.DoesNotContain("isreinstall", fields);
    }

    [Fact]
    public void Update_events_stop_when_the_platform_is_disposed()
    {
        Start(samplingRate: 1);
        var platform = OrvalisPlatform.Shared(_world.Host)!;
        var frames = 0;
        platform.Find<PlatformApplicationEvents>()!.OnApplicationUpdate += () => frames++;

        _world.Host.Advance(0.1);
        platform.Dispose();
        _world.Host.Advance(0.1);
        _world.Host.Advance(0.1);
        Assert.InRange(frames, 1, 2);
    }

    private IPlatformMetrics Start(double samplingRate) => _world.Build(builder => builder
        .WithAccountManagerOptions(new PlatformAccountManagerOptions(DisableAutomaticAuthentication: true))
        .WithTelemetry(new TelemetryOptions { SamplingRate = samplingRate })).Telemetry.Metrics;

    /// <summary>Returns what the game uploads as soon as it enters the background.</summary>
    private JObject Upload()
    {
        _world.Requests.Clear();
        _world.Run(() => _world.Host.Application.SetPaused(true));
        _world.Run(() => _world.Host.Application.SetPaused(false));
        var sent = Assert.Single(_world.Requests);
        Assert.Equal(("/v1/metrics", "application/json"), (sent.Address.AbsolutePath, sent.Headers["Content-Type"]));
        return JObject.Parse(Encoding.UTF8.GetString(sent.Body));
    }

    private static JToken Find(JObject upload, string name) => upload.SelectToken($"$..metrics[?(@.name == '{name}')]")!;
}
