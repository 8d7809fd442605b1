/*
 * Starts a chest's unlocking while the servers' clock is off, then restarts them with no offset
 * and waits for the chest to open. The game must reconnect by itself, finish the unlocking within
 * the time limit and log no rejection. Game and servers share simulated time, which TestProgram
 * advances together.
 */
using Taloran.Client.App;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Chests;

namespace Taloran.Client.Tests;

/// <summary>Runs the whole game with servers that were started with a wrong clock.</summary>
public sealed class WrongClockTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;
    private readonly RealServers _servers = new(7);

    /// <summary>
    /// The offsets are in hours: about 56 years back, two years ahead and one hour ahead.
    /// </summary>
    [Theory]
    [InlineData(-56 * 365 * 24)]
    [InlineData(2 * 365 * 24)]
    [InlineData(1)]
    public void Chest_opens_on_time_after_the_servers_clock_is_corrected(int hours)
    {
        _servers.Restart(TimeSpan.FromHours(hours));
        using var game = new TestProgram(_servers, _folder);
        var rejections = new List<string>();
        game.Host.Log.Received += entry => rejections.AddRange(entry.Text.Contains("KAR-", StringComparison.Ordinal) ? [entry.Text] : []);
        game.EnterHome();
        game.Tap("Slot1");
        game.Run(0.5);
        game.Tap("UNLOCK");
        game.Run(1);

        _servers.Restart(default);
        // Waiting for the home page to disappear first proves that the game noticed the restart.
        game.RunUntil(() => game.Find("STORE") == null, within: 10);
        game.RunUntil(
            () => game.Find("STORE") != null && ChestSlot.GetChestState(Debug.Caches!.ChestCache.MatchChests[0]) == ChestSlot.ChestState.Unlocked,
            within: 60);
        game.Run(1);
        game.Tap("Slot1");
        game.Run(1);

        Assert.Single(game.FindAll<ChestOpeningView>());
        Assert.Empty(Debug.Caches!.ChestCache.MatchChests);
        Assert.Empty(rejections);
    }

    public void Dispose()
    {
        _servers.Dispose();
        Directory.Delete(_folder, recursive: true);
    }
}
