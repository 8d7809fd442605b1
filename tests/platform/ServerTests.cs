/*
 * Plays short sessions against a real backend in the same process and against a TCP listener that
 * hangs or sends garbage. Play starts a host, builds the platform, runs the test's action and, if
 * asked, waits for the authentication result. The sessions of one test share a player folder, so a
 * later session finds the account and the cached news of an earlier one. Advance moves the host's
 * time along with real time, but holds it still while _pausingWeb is busy.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography.X509Certificates;
using Engine;
using Engine.Services;
using Engine.Tests;
using Logging;
using Orvalis.Platform.Configuration;
using Orvalis.Platform.Networking;
using Qel.Modules.Device;
using Taloran.Backend;
using Taloran.Shared.Game.Data;

namespace Orvalis.Platform.Tests;

/// <summary>Starts games as players do, with the real servers and with servers that do not respond properly.</summary>
public sealed class ServerTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("platform-").FullName;
    /// <summary>
    /// Has to be the client that is passed to Play, because Advance asks it whether a request is
    /// running. It stays null in the test with the hanging server: there, stopped time would never
    /// reach the deadline and the loop would not end.
    /// </summary>
    private PausingWebClient? _pausingWeb;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public async Task Account_and_news_are_still_available_after_an_offline_restart()
    {
        var data = GameData.Load();
        // Port 0 lets the system choose a free port, so the address overrides below read the port
        // from the running server and not from these settings.
        var settings = new BackendSettings { Folder = Path.Combine(_folder, "server"), Port = 0, WebPort = 0, AcceptsRemotePlayers = false };
        using var web = new HttpWebClient();
        string id;
        await using (var server = await BackendServer.Start(settings, data))
        {
            // Can only be loaded after the start, because the server writes its certificate into a
            // folder that is new for each test.
            web.TrustedAuthority = X509CertificateLoader.LoadCertificateFromFile(Path.Combine(settings.Folder, "ca_root.crt"));
            foreach (var host in new[] { PlatformServiceHosts.AuthenticationHost, PlatformServiceHosts.ConfigurationHost })
                web.AddressOverrides[host] = new IPEndPoint(IPAddress.Loopback, server.WebPort);
            id = Play(_pausingWeb = new PausingWebClient(web), platform => Assert.NotEmpty(ReadNews(platform, ConfigSource.Remote)), "created");
            Assert.Equal(
                id,
                Play(_pausingWeb = new PausingWebClient(web), platform => Assert.NotEmpty(ReadNews(platform, ConfigSource.Remote)), "authenticated"));
        }
        // The server is gone by now, so the ID has to come from the player folder and the news
        // from the disk cache.
        Assert.Equal(id, Play(web, platform => Assert.NotEmpty(ReadNews(platform, ConfigSource.DiskCache)), "offline"));
    }

    /// <summary>
    /// Null accepts the connection but never answers. The last response promises 1000000 bytes and
    /// sends one.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("nonsense")]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 1000000\r\n\r\n{")]
    public void Configuration_request_fails_quickly_if_the_server_hangs_or_sends_garbage(string? response)
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        var connections = new ConcurrentQueue<TcpClient>();
        _ = Task.Run(async () =>
        {
            while (true)
            {
                var client = await listener.AcceptTcpClientAsync();
                // Keeps the connection open and referenced until the session is over, so that the
                // client sees a silent server and not a closed connection.
                connections.Enqueue(client);
                if (response != null)
                    await client.GetStream().WriteAsync(System.Text.Encoding.ASCII.GetBytes(response));
            }
        });
        using var web = new HttpWebClient();
        var address = (IPEndPoint)listener.LocalEndpoint;
        web.AddressOverrides[PlatformServiceHosts.AuthenticationHost] = address;
        web.AddressOverrides[PlatformServiceHosts.ConfigurationHost] = address;

        Play(web, platform =>
        {
            var fetch = platform.Configuration!.FetchScopes(["inbox"], ConfigSource.Remote, new GetScopesArguments());
            // At speed 20, the 4 seconds of host time can pass in about 0.2 seconds of real time.
            Advance(() => fetch.IsCompleted, 4, speed: 20);
            Assert.False(fetch.Result.IsSuccessful);
        }, null);
        foreach (var client in connections)
            client.Dispose();
    }

    private static EngineHost Host => EngineHost.Current!;

    private string ReadNews(IOrvalisPlatform platform, ConfigSource source)
    {
        var fetch = platform.Configuration!.FetchScopes(["inbox"], source, new GetScopesArguments());
        Advance(() => fetch.IsCompleted, 10);
        return (string)fetch.Result.Value.GetConfigScope("inbox")!.RawScope.SelectToken("Messages[0].Title")!;
    }

    /// <summary>Runs the host in real time by default because real servers need time to respond.</summary>
    private void Advance(Func<bool> condition, double seconds, int speed = 1)
    {
        // The limit is in host time, so a paused request does not use it up.
        var (watch, end) = (Stopwatch.StartNew(), Host.Time + seconds);
        while (!condition())
        {
            Assert.True(Host.Time < end, "It took too long.");
            // Stops the game's time during a request so that a busy computer does not cause a timeout.
            Host.Advance(_pausingWeb is { IsBusy: true } ? 0 : Math.Min(watch.Elapsed.TotalSeconds * speed, 0.1));
            // Restarted after a paused step too, which drops the time spent in the request instead
            // of adding it to the next step.
            watch.Restart();
            Thread.Yield();
        }
    }

    /// <summary>Starts the game once and closes it again. Returns the player's ID.</summary>
    private string Play(IWebClient web, Action<IOrvalisPlatform> act, string? end)
    {
        using var host = new EngineHost(new HostSettings { DataFolder = Path.Combine(_folder, "player"), Web = web, Log = new Log(null) });
        using var _ = host.Enter();
        DeviceClasses.Register(host);
        var ends = new List<string>();
        var platform = new OrvalisPlatformBuilder(new OrvalisPlatformOptions("brambletaloran"))
            .WithConfiguration(new ConfigurationOptions(DisableFetchOnInit: true))
            .WithAuthenticationResultHandler((_, result) => ends.Add(result.Player != null ? "signed in" : "offline"))
            .Build();
        // Build does not wait for any server.
        Assert.Empty(ends);
        var isNew = platform.Identification.IsFirstSession;
        act(platform);
        // Null skips the wait and the check below. "offline" waits for a result, but only the
        // other two values say what it must be.
        if (end != null)
            Advance(() => ends.Count > 0, 10);
        if (end is "created" or "authenticated")
            Assert.Equal(("signed in", end == "created"), (ends[0], isNew));
        return platform.Identification.Player.AccountId;
    }
}
