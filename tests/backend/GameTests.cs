using Engine;
using Engine.Tests;
using Logging;
using Qel;
using Qel.Modules;
using Qel.Modules.Device;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Tests;

/// <summary>Tests the game's clients for online services with a real server.</summary>
public sealed class GameTests(TestServer server) : IClassFixture<TestServer>, IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;
    private PausingWebClient _web = null!;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public async Task Purchase_in_progress_when_the_game_crashes_is_delivered_exactly_once()
    {
        AuthenticateResponse player;
        // Closed here because the server closes silent connections.
        await using (var client = await server.Connect())
            player = await client.SignUp();
        using var network = server.CreateNetwork("time.qel.example", "store.qel.example", "pricing.qel.example", "remote-config.qel.example");
        var sold = 0;
        using (var game = StartGame())
        {
            Wait(game, () => (server.Clock.GetUtcNow().UtcDateTime - AppDateTime.UtcNow).Duration() < TimeSpan.FromSeconds(5));
            Wait(game, static () => Iap.Initialized);
            using (game.Enter())
                Iap.Buy("gems_pouch", "test");
            // Leaving this block without quitting the game simulates a crash while the order is on its way.
            Wait(game, () => Directory.GetFiles(_folder, "play_money_store.json").Length > 0);
        }
        using (var game = StartGame())
        {
            Wait(game, () => sold == 1 && (float)Iap.RevenueTracker!.GetTotalGrossRevenue() == 4.99f);
        }
        await using var next = await server.Connect();
        Assert.Equal(player.Player.Hard + 500, (await next.SignIn(player.AccessToken)).Player.Hard);

        EngineHost StartGame()
        {
            _web = new PausingWebClient(network);
            var host = new EngineHost(new HostSettings { DataFolder = _folder, Web = _web, Log = new Log(null) });
            host.Service<PlayMoney>().Products = new Dictionary<string, PlayMoneyProduct> { ["gems_pouch"] = new("Gems", 4.99m) };
            host.Service<PlayMoney>().Ask = static _ => Task.FromResult(PlayMoneyAnswer.Paid);
            ModuleStartUp.Register(host);
            host.StartUp.Run(() =>
            {
                Iap.PurchaseEvent += purchase => sold += purchase.Success ? 1 : 0;
                Iap.Initialize(["gems_pouch"], new Dictionary<string, string> { ["playerId"] = player.Player.Id });
            });
            return host;
        }
    }

    /// <summary>Runs the game until a condition is met.</summary>
    private void Wait(EngineHost game, Func<bool> condition) => _web.AdvanceUntil(game, () =>
    {
        using var _ = game.Enter();
        return condition();
    });
}
