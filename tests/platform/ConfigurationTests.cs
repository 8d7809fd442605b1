using System.Text;
using Engine.Services;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Configuration;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Tests;

public sealed class ConfigurationTests : IDisposable
{
    private static readonly string[] ScopeNames = ["client-config", "inbox"];

    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Cached_value_replaces_an_invalid_part_of_a_configuration_response()
    {
        const string news = """{ "Messages": [{ "Title": "Grüße 🎉", "Sent": "2024-01-02T03:04:05+02:00", "Id": 7 }] }""";
        RespondWith("""{ "inbox": NEWS }""".Replace("NEWS", news));
        var platform = _world.Build();
        Fetch(platform, "inbox");
        WaitForFile("inbox");

        RespondWith("""{ "client-config": { "links": {} }, "inbox": "none", "unasked": 5 }""");
        var result = _world.Await(() => platform.Configuration!.FetchScopes(ScopeNames, new GetScopesArguments()));

        Assert.Equal(ScopeNames.Order(), result.Value.ScopesFound.Order());
        Assert.Equal(ConfigSource.DiskCache, result.Value.GetConfigScope("inbox")!.ConfigSource);
        Assert.True(JToken.DeepEquals(Parse(news), result.Value.GetConfigScope("inbox")!.RawScope));
        Assert.Equal((1, 1, 1, 1), ReadCounters(platform));
        Assert.Contains(
            "configurationScopes=client-config, inbox",
            Uri.UnescapeDataString(_world.Requests.Last(static sent => sent.Address.AbsolutePath == "/v1/configurations").Address.Query));
    }

    [Fact]
    public void Cached_configuration_from_another_game_version_is_deleted()
    {
        RespondWith("""{ "inbox": { "a": 1 } }""");
        var first = _world.Build();
        Fetch(first, "inbox");
        WaitForFile("inbox");
        Assert.True(Fetch(first, "inbox", ConfigSource.DiskCache).IsSuccessful);

        using var world = new TestWorld(_world.Folder, version: "1.5.0");
        var second = world.Build(builder => builder.WithPlayer(first.Identification.Player.AccountId)).Configuration!;

        foreach (var expected in new[] { "GameVersionDoesNotMatch", "FileNotFound" })
            Assert.Contains(expected, world.Await(() => second.FetchScopes(["inbox"], ConfigSource.DiskCache, new GetScopesArguments())).Exception!.Message);
    }

    [Theory]
    [InlineData(200, "garbage", "DeserializationFailedOnRemote")]
    [InlineData(200, "{}", "RemoteBadResponse")]
    [InlineData(200, """{ "configurations": { "inbox": null } }""", "ScopeNotFoundOnRemote")]
    [InlineData(200, """{ "configurations": { "inbox": [1] } }""", "ScopeNotFoundOnRemote")]
    [InlineData(403, """{ "code": 7, "message": "Not you." }""", "Not you.. Code=PermissionDenied (7)")]
    [InlineData(403, "<html>", "RemoteRequestFailed")]
    [InlineData(403, "", "InternetNotReachable")]
    public void Invalid_configuration_causes_a_specific_error_and_is_not_cached(int status, string body, string expected)
    {
        _world.RespondRaw("/v1/configurations", _ => new WebResponse(status, Encoding.UTF8.GetBytes(body), status == 200 ? null : "HTTP"));
        var platform = _world.Build();

        Assert.Contains(expected, Fetch(platform, "inbox").Exception!.Message);
        Assert.Contains("Directory Not Found", Fetch(platform, "inbox", ConfigSource.DiskCache).Exception!.Message);
    }

    [Fact]
    public void Configuration_is_not_requested_when_the_device_is_offline()
    {
        var platform = _world.Build();
        _world.IsReachable = false;

        Assert.Contains("InternetNotReachable", Fetch(platform, "inbox").Exception!.Message);
        Assert.Contains("InternetNotReachable", _world.Await(() => platform.Configuration!.FetchScopes([null!], new GetScopesArguments())).Exception!.Message);
        Assert.DoesNotContain(_world.Requests, static sent => sent.Address.AbsolutePath == "/v1/configurations");
    }

    [Fact]
    public void Damaged_configuration_file_is_kept_until_the_cache_is_cleared()
    {
        RespondWith("""{ "inbox": { "a": 1 } }""");
        var platform = _world.Build();
        Fetch(platform, "inbox");
        var file = WaitForFile("inbox");
        File.WriteAllText(file, "damage");

        Assert.Contains("DeserializationFailedOnDiskCache", Fetch(platform, "inbox", ConfigSource.DiskCache).Exception!.Message);
        Assert.True(File.Exists(file));
        _world.Await(async () =>
        {
            await Task.WhenAll(Enumerable.Range(0, 20).Select(_ => platform.Configuration!.CleanDiskCache()));
            return true;
        });
        Assert.False(File.Exists(file));
    }

    [Fact]
    public void Clearing_the_configuration_cache_also_deletes_files_being_saved()
    {
        RespondWith("""{ "inbox": { "a": 1 }, "client-config": { "a": 1 } }""");
        var configuration = _world.Build().Configuration!;
        for (var round = 0; round < 100; round++)
        {
            _world.Await(async () =>
            {
                await configuration.FetchScopes(ScopeNames, ConfigSource.Remote, new GetScopesArguments());
                await configuration.CleanDiskCache();
                return true;
            });
            Assert.Contains(
                "Directory Not Found",
                _world.Await(() => configuration.FetchScopes(ScopeNames, ConfigSource.DiskCache, new GetScopesArguments())).Exception!.Message);
        }
    }

    [Fact]
    public void Bundled_configuration_is_used_when_no_other_source_has_it()
    {
        var folder = Directory.CreateDirectory(Path.Combine(_world.Folder, "resources", "configuration", "production"));
        File.WriteAllText(Path.Combine(folder.FullName, "inbox.json"), """{ "Messages": [] }""");
        File.WriteAllText(Path.Combine(folder.FullName, "client-config.json"), "[]");
        var settings = Path.Combine(_world.Folder, "resources", "ConfigurationManagerSettings.json");
        File.WriteAllText(settings, """{ "EnableLocalFallbackConfigs": true, "ConfigsFolderPath": "Game/Elsewhere" }""");
        Assert.Throws<InvalidOperationException>(() => _world.Build());
        File.WriteAllText(settings, """{ "EnableLocalFallbackConfigs": true, "ConfigsFolderPath": "Game/Resources/configuration" }""");
        RespondWith("{}");
        var platform = _world.Build(builder => builder.WithConfiguration(new ConfigurationOptions(DisableFetchOnInit: true)));

        var result = _world.Await(() => platform.Configuration!.FetchScopes(ScopeNames, new GetScopesArguments()));

        Assert.Equal(ConfigSource.EngineJsonFiles, result.Value.GetConfigScope("inbox")!.ConfigSource);
        Assert.Equal(["inbox"], result.Value.ScopesFound);
    }

    [Theory]
    [InlineData("eyJhIjogMX0=", 1)]
    [InlineData("77u/eyJhIjogMX0=", 1)]
    [InlineData("eyJhIjogMX", null)]
    [InlineData("W10=", null)]
    [InlineData(null, null)]
    public void Base64_resource_file_is_decoded_unless_it_is_invalid(string? written, int? expected)
    {
        var file = Path.Combine(Directory.CreateDirectory(Path.Combine(_world.Folder, "resources")).FullName, "links.json");
        if (written != null)
            File.WriteAllText(file, written);
        _world.Run(() =>
        {
            Assert.Equal(expected != null, JsonFileUtils.TryLoadFromAllSources<Dictionary<string, int>>("links.json", out var content));
            Assert.Equal(expected, content?["a"]);
        });
    }

    [Fact]
    public void Configuration_is_deserialised_to_the_requested_type_or_a_default()
    {
        RespondWith("""{ "client-config": { "links": 3, "news": null } }""");
        Result? initialized = null;
        var platform = _world.Build(builder => builder.WithConfiguration(new ConfigurationOptions(result => initialized = result)));

        Assert.True(initialized!.Value.IsSuccessful);
        Assert.Equal(3, (int?)platform.Configuration!.Get<JObject>()!["links"]);
        Assert.Empty(platform.Configuration.Get<Page>()!.News);
        Assert.Equal([1], platform.Configuration.Get<int[]>([1])!);
        Assert.Null(platform.Configuration.Get<JObject>(scope: "inbox"));
    }

    private static JObject Parse(string text) =>
        JObject.Load(new Newtonsoft.Json.JsonTextReader(new StringReader(text)) { DateParseHandling = Newtonsoft.Json.DateParseHandling.None });

    private void RespondWith(string configurations) =>
        _world.RespondRaw("/v1/configurations", _ => new WebResponse(200, Encoding.UTF8.GetBytes($$"""{ "configurations": {{configurations}} }"""), null));

    private Result<Scopes> Fetch(IOrvalisPlatform platform, string scope, ConfigSource source = ConfigSource.Remote) =>
        _world.Await(() => platform.Configuration!.FetchScopes([scope], source, new GetScopesArguments()));

    private string WaitForFile(string scope)
    {
        string[] found = [];
        _world.WaitUntil(() => (found = Directory.GetFiles(_world.Folder, scope, SearchOption.AllDirectories)).Length > 0);
        return Assert.Single(found);
    }

    private sealed record Page
    {
        public IReadOnlyList<string> News { get; init; } = [];
    }

    /// <summary>Reads the counters for successful requests, failed requests, fallbacks and internal errors.</summary>
    private static (int Success, int Error, int Fallback, int Failure) ReadCounters(IOrvalisPlatform platform)
    {
        return (Read("success"), Read("error"), Read("fallback"), Read("failure"));

        int Read(string name)
        {
            var counter = platform.Telemetry.Metrics.CreateCounter($"orvalis.platform.sdk.configuration.manager.{name}");
            return ((Telemetry.IInstrument)counter).Collect()!.Sum!.DataPoints.Sum(point => point.AsDouble);
        }
    }
}
