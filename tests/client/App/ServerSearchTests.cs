using System.Net;
using System.Net.Sockets;
using Taloran.Backend;
using Taloran.Client.App;
using Taloran.Shared.Game.Data;
using WebRequest = Engine.Services.WebRequest;

namespace Taloran.Client.Tests;

public sealed class ServerSearchTests : IDisposable
{
    private static readonly WebRequest Request = new("POST", new Uri("https://logs.orvalis.example/v1/flush"));

    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public async Task Servers_that_come_back_at_another_port_are_found_again()
    {
        await using var server = await BackendServer.Start(new BackendSettings { Folder = _folder, Port = 0, WebPort = 0, Open = false }, new GameData(TestGame.Library));
        using var servers = new GameServers(new ServerSettings(null, _folder, Path.Combine(_folder, "ca_root.crt")));

        Assert.Equal(0, await Ask(webPort: 1));
        Assert.Equal(200, await Ask(server.WebPort));

        async Task<int> Ask(int webPort)
        {
            await File.WriteAllTextAsync(Path.Combine(_folder, "ports"), $"{server.Port} {webPort}");
            return (await servers.Send(Request)).Status;
        }
    }

    [Fact]
    public async Task Another_program_at_the_port_of_servers_that_were_killed_is_not_taken_for_them()
    {
        using var other = new TcpListener(IPAddress.Loopback, 0);
        other.Start();
        var port = ((IPEndPoint)other.LocalEndpoint).Port;
        await File.WriteAllTextAsync(Path.Combine(_folder, "ports"), $"{port} {port}");
        await File.WriteAllTextAsync(Path.Combine(_folder, "lock"), "");

        // The program of the tests cannot start servers, so none are found.
        await Assert.ThrowsAsync<IOException>(() => LocalServers.Find(_folder));
    }

    [Theory]
    [InlineData("nowhere.invalid")]
    [InlineData("localhost")]
    public async Task Without_a_name_or_a_certificate_servers_are_silent_as_any_others(string host)
    {
        using var servers = new GameServers(new ServerSettings(new ServerAddress(host, 1, 2), _folder, Path.Combine(_folder, "missing.crt")));

        Assert.Equal(0, (await servers.Send(Request)).Status);
    }
}
