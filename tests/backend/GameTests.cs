using System.Diagnostics;
using Engine;
using Logging;
using Qel;
using Qel.Modules;
using Qel.Modules.Device;

namespace Taloran.Backend.Tests;

/// <summary>Plays the game's own side of the services against the servers.</summary>
public sealed class GameTests(TestServer server) : IClassFixture<TestServer>, IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public async Task Games_know_the_servers_time_and_what_was_paid_for_arrives_once()
    {
        await using var device = await server.Connect();
        var player = await device.SignUp();
        using var network = server.CreateNetwork("time.qel.example", "store.qel.example", "pricing.qel.example", "remote-config.qel.example");
        var sold = 0;
        using (var game = StartGame())
        {
            await Wait(game, () => (server.Clock.GetUtcNow().UtcDateTime - AppDateTime.UtcNow).Duration() < TimeSpan.FromSeconds(5));
            await Wait(game, static () => Iap.Initialized);
            using (game.Enter())
                Iap.Buy("gems_pouch", "test");
            // The game crashes while the order is on its way.
            await Wait(game, () => Directory.GetFiles(_folder, "play_money_store.json").Length > 0);
        }
        using (var game = StartGame())
        {
            await Wait(game, () => sold == 1 && (float)Iap.RevenueTracker!.TotalGrossRevenue == 4.99f);
        }
        Assert.Equal(player.Player.Hard + 500, (await device.SignIn(player.AccessToken)).Player.Hard);

        EngineHost StartGame()
        {
            var host = new EngineHost(new HostSettings { DataFolder = _folder, Web = network, Log = new Log(null) });
            host.Service<PlayMoney>().Products = new Dictionary<string, PlayMoneyProduct> { ["gems_pouch"] = new("Gems", 4.99m) };
            host.Service<PlayMoney>().Ask = static (_, _) => Task.FromResult(PlayMoneyAnswer.Paid);
            ModuleStartUp.Register(host);
            host.StartUp.Run(() =>
            {
                Iap.PurchaseEvent += purchase => sold += purchase.Success ? 1 : 0;
                Iap.Initialize(["gems_pouch"], new Dictionary<string, string> { ["playerId"] = player.Player.Id });
            });
            return host;
        }
    }

    /// <summary>Lets the game run until something is so.</summary>
    private static async Task Wait(EngineHost game, Func<bool> condition)
    {
        for (var watch = Stopwatch.StartNew(); ; await Task.Delay(1))
        {
            game.Advance(0.01);
            using var _ = game.Enter();
            if (condition())
                return;
            Assert.True(watch.Elapsed < TimeSpan.FromSeconds(10), "It did not happen within ten seconds.");
        }
    }
}
