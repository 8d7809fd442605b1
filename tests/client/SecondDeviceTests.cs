using Engine;
using Engine.Interface;
using Engine.Tests;
using Taloran.Client.App;
using Taloran.Client.Data;

namespace Taloran.Client.Tests;

/// <summary>Tests two devices of the same player. Each runs the whole game, and both use the same servers.</summary>
public sealed class SecondDeviceTests(StudioFixture studio) : IClassFixture<StudioFixture>, IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;
    private RealServers _servers = new(7);

    [Fact]
    public void Linked_account_can_be_used_on_another_device()
    {
        string id;
        using (var first = Start("first"))
        {
            id = PlayerId;
            LinkAccount(first, "no/body");
            first.Run(0.5);
            Assert.NotNull(first.Find("Use only letters and digits."));
            first.FindAll<TextInput>().Single().Content = "marshal";
            first.Tap("OK");
            first.RunUntil(() => first.Find("Disconnect") != null, within: 10);
        }
        // The link remains after a restart.
        using (var again = Start("first"))
        {
            OpenSettings(again);
            Assert.NotNull(again.Find("Disconnect"));
        }

        using var second = Start("second");
        Assert.NotEqual(id, PlayerId);
        LinkAccount(second, "marshal");
        second.RunUntil(() => second.Find("Account Recover") != null, within: 10);
        second.Run(0.5);
        second.Tap("OK");
        second.RunUntil(() => second.Find("Settings") == null, within: 10);
        second.EnterHome();

        Assert.Equal(id, PlayerId);
        OpenSettings(second);
        Assert.NotNull(second.Find("Disconnect"));
        Assert.Empty(second.Errors);
    }

    [Fact]
    public void Player_is_asked_for_a_name_once_on_each_new_server()
    {
        for (var servers = 0; servers < 2; servers++)
        {
            using (var game = Start("first", declines: false))
            {
                game.TakeScreenPictures(studio, "Home_asks_for_name");
                Assert.NotNull(game.Find("YOUR NAME"));
                Assert.Same(ClientDatasets.Instance.Flags.Find(Region.Id)!.Sprite, game.Find("Flag")!.Get<Image>()!.Sprite);
                game.FindAll<TextInput>().Single().Content = "Rowan";
                game.Tap("OK");
                game.RunUntil(() => game.Find("YOUR NAME") == null, within: 5);
                Assert.NotNull(game.Find("Rowan"));
            }
            using (var again = Start("first", declines: false))
                Assert.Null(again.Find("YOUR NAME"));
            _servers.Dispose();
            _servers = new RealServers(8);
        }
    }

    [Fact]
    public void Test_login_is_not_offered_on_production_servers()
    {
        _servers.Dispose();
        _servers = new RealServers(7, development: false);
        using var game = Start("first");

        OpenSettings(game);
        game.Tap("Connect");
        game.RunUntil(() => game.Find("Accounts can't be connected here.") != null, within: 10);
        game.Run(0.5);
        game.TakePictures(studio, "Test_login_refused");

        Assert.Null(game.Find("TEST LOGIN"));
        Assert.Empty(game.Errors);
    }

    public void Dispose()
    {
        _servers.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    private static string PlayerId => EnvPlayerPrefs.GetString("publicId");

    private TestProgram Start(string device, bool declines = true)
    {
        var game = new TestProgram(_servers, Path.Combine(_folder, device));
        game.EnterHome(declines);
        return game;
    }

    private static void OpenSettings(TestProgram game)
    {
        game.Tap("Settings");
        game.Run(1);
    }

    private void LinkAccount(TestProgram game, string user)
    {
        OpenSettings(game);
        game.Tap("Connect");
        game.RunUntil(() => game.Find("TEST LOGIN") != null, within: 10);
        game.Run(0.5);
        game.FindAll<TextInput>().Single().Content = user;
        game.TakePictures(studio, "Test_login");
        game.Tap("OK");
    }
}
