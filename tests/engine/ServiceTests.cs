using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine.Services;
using Logging;
using Newtonsoft.Json;
using WebRequest = Engine.Services.WebRequest;

namespace Engine.Tests;

public sealed class ServiceTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("engine-tests-").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Only_saved_preferences_are_restored_when_the_game_restarts()
    {
        using (var first = CreateHost())
        {
            first.Preferences.Set("name", "Äx \"y\"");
            first.Preferences.Set("share", 0.1f);
            first.Preferences.Set("stamp", long.MaxValue);
            first.Preferences.Save();
            first.Preferences.Set("name", "never saved");
        }

        using var second = CreateHost();
        var preferences = second.Preferences;

        Assert.Equal(("Äx \"y\"", 0.1f, long.MaxValue), (preferences.Get("name"), preferences.Get("share", 1f), preferences.Get("stamp", 0L)));
        Assert.Equal((7, 3), (preferences.Get("name", 7), preferences.Get("unknown", 3)));
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(Assert.Single(Directory.GetFiles(_folder))));
    }

    [Theory]
    [InlineData("")]
    [InlineData("\0\0\0\0")]
    [InlineData("{ \"name\": ")]
    public void Damaged_preferences_are_restored_from_their_previous_version(string damage)
    {
        var file = Path.Combine(_folder, "preferences.json");
        File.WriteAllText(file, damage);
        using (var host = CreateHost())
        {
            Assert.False(host.Preferences.Has("name"));
            host.Preferences.Set("name", "Ada");
            host.Preferences.Save();
            host.Preferences.Set("coins", 3);
            host.Preferences.Save();
        }
        File.WriteAllText(file, damage);

        for (var start = 0; start < 2; start++)
        {
            using var host = CreateHost();
            Assert.Equal(("Ada", 0), (host.Preferences.Get("name"), host.Preferences.Get("coins", 0)));
        }
        Assert.Equal(damage, File.ReadAllText(file + ".damaged"));
    }

    [Fact]
    public void Saving_preferences_keeps_changes_made_by_another_instance_of_the_game()
    {
        var file = Path.Combine(_folder, "preferences.json");
        var first = new Preferences(file);
        first.Set("volume", 1);
        first.Set("draft", "x");
        first.Save();
        var second = new Preferences(file);
        second.Set("account", "castle");
        second.Delete("draft");
        second.Save();

        first.Set("volume", 2);
        first.Save();
        first.Set("volume", 3);
        first.Save();

        var next = new Preferences(file);
        Assert.Equal(("castle", 3, false), (next.Get("account"), next.Get("volume", 0), next.Has("draft")));
    }

    [Fact]
    public async Task SafeFile_retries_while_another_program_locks_the_file()
    {
        var file = Path.Combine(_folder, "kept.json");
        SafeFile.WriteJson(file, "first");

        var release = LockBriefly();
        Assert.Equal("first", SafeFile.Read<string>(file));
        await release;
        release = LockBriefly();
        SafeFile.WriteJson(file, "second");
        await release;

        Assert.Equal("second", SafeFile.Read<string>(file));
        Assert.Equal("\"first\"", await File.ReadAllTextAsync(file + ".old"));

        Task LockBriefly()
        {
            var held = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.None);
            return Task.Run(async () =>
            {
                await Task.Delay(20);
                await held.DisposeAsync();
            });
        }
    }

    [Fact]
    public void Dictionary_loaded_from_JSON_keeps_initial_entries_and_ignores_nulls()
    {
        const string Entries = """{ "a": null, "B": "3", "c": null, "d": "4" }""";
        var settings = new JsonSerializerSettings { ContractResolver = new StrictContractResolver() };

        var read = JsonConvert.DeserializeObject<Shelf>($$"""{ "Own": {{Entries}}, "Seen": {{Entries}}, "Sorted": {{Entries}}, "New": {{Entries}} }""", settings)!;

        Assert.Equal([new("a", "1"), new("b", "3"), new("d", "4")], read.Own);
        Assert.Equal([new("a", "1"), new("B", "3"), new("d", "4")], read.Seen);
        Assert.Equal([new("z", "1"), new("d", "4"), new("B", "3")], read.Sorted);
        Assert.Equal([new("B", "3"), new("d", "4")], read.New!);
    }

    [Fact]
    public void Failed_save_of_preferences_is_reported_and_can_be_retried()
    {
        using var host = CreateHost();
        var file = Path.Combine(_folder, "preferences.json");
        host.Preferences.Set("name", "Ada");

        Directory.CreateDirectory(file);
        host.Preferences.Save();
        Assert.NotNull(host.Preferences.SaveError);

        Directory.Delete(file);
        host.Preferences.Save();
        Assert.Null(host.Preferences.SaveError);
        Assert.Contains("Ada", File.ReadAllText(file), StringComparison.Ordinal);
    }

    [Fact]
    public void Engine_service_is_created_once_for_all_threads_and_disposed_at_the_end()
    {
        var host = CreateHost();
        var (createdCount, found) = (0, new CancellationTokenSource[64]);

        Parallel.For(0, found.Length, i => found[i] = host.Service(host =>
        {
            Interlocked.Increment(ref createdCount);
            // A service can request another one while it is being created.
            Assert.Same(host.Service<MemoryStream>(), host.Service<MemoryStream>());
            return new CancellationTokenSource();
        }));
        host.Dispose();

        Assert.Equal(1, createdCount);
        Assert.Same(found[0], Assert.Single(found.Distinct()));
        Assert.Throws<ObjectDisposedException>(found[0].Cancel);
        Assert.False(host.Service<MemoryStream>().CanRead);
    }

    [Fact]
    public async Task Failed_web_request_returns_a_response_instead_of_throwing()
    {
        // A port that is in use but has no listener, so that no other program can respond there.
        using var silent = new Socket(SocketType.Stream, ProtocolType.Tcp);
        silent.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        var client = new HttpWebClient();
        Assert.Equal(0, (await client.Send(new WebRequest("GET", new Uri($"http://{silent.LocalEndPoint}/")))).Status);

        using var server = StartServer();
        var address = new Uri(server.Prefixes.Single());
        var request = client.Send(new WebRequest("GET", address) { Headers = { ["Content-Type"] = "application/json", ["X-Own"] = "1" } });
        var received = await server.GetContextAsync();
        Assert.Equal(("application/json", "1"), (received.Request.ContentType, received.Request.Headers["X-Own"]));
        received.Response.StatusCode = 404;
        received.Response.Close(Encoding.UTF8.GetBytes("nobody"), willBlock: false);
        var notFound = await request;
        Assert.Equal((404, "nobody", "HTTP 404 Not Found"), (notFound.Status, Encoding.UTF8.GetString(notFound.Body), notFound.Error));

        var next = server.GetContextAsync();
        var tooLong = client.Send(new WebRequest("GET", address) { SizeLimit = 5 });
        (await next).Response.Close(Encoding.UTF8.GetBytes("nobody"), willBlock: false);
        Assert.Equal((0, 0, "The response is longer than 5 bytes."), ((await tooLong).Status, (await tooLong).Body.Length, (await tooLong).Error));

        client.AddressOverrides["elsewhere.example"] = new IPEndPoint(IPAddress.Loopback, address.Port);
        next = server.GetContextAsync();
        var redirected = client.Send(new WebRequest("GET", new Uri("http://elsewhere.example/")) { Headers = { ["Host"] = address.Authority } });
        (await next).Response.Close();
        Assert.Equal(200, (await redirected).Status);

        var late = await client.Send(new WebRequest("GET", address) { Timeout = TimeSpan.FromMilliseconds(20) });
        Assert.Equal((0, "Request timeout"), (late.Status, late.Error));
    }

    /// <summary>Starts a server on a free port. Tries another port if a program takes the first one in the meantime.</summary>
    private static HttpListener StartServer()
    {
        while (true)
        {
            using var search = new TcpListener(IPAddress.Loopback, 0);
            search.Start();
            var port = ((IPEndPoint)search.LocalEndpoint).Port;
            search.Stop();
            var server = new HttpListener { Prefixes = { $"http://localhost:{port}/" } };
            try
            {
                server.Start();
                return server;
            }
            catch (Exception error) when (error is HttpListenerException or SocketException)
            {
                server.Close();
            }
        }
    }

    private EngineHost CreateHost() => new(new HostSettings { DataFolder = _folder, Log = new Log(null) });

    private sealed class Shelf
    {
        public Dictionary<string, string> Own { get; } = new(StringComparer.OrdinalIgnoreCase) { ["a"] = "1", ["b"] = "2" };

        public IReadOnlyDictionary<string, string> Seen { get; } = new Dictionary<string, string> { ["a"] = "1" };

        public SortedDictionary<string, string> Sorted { get; init; } =
            new(Comparer<string>.Create(static (one, other) => string.CompareOrdinal(other, one))) { ["z"] = "1" };

        public IReadOnlyDictionary<string, string>? New { get; init; }
    }
}
