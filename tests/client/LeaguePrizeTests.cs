using Engine.Tests;
using Taloran.Client.App;
using Taloran.Client.Views.Chests;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

/// <summary>Runs the whole game and its servers, from a new player's first minute to the first prize of the league.</summary>
public sealed class LeaguePrizeTests(StudioFixture studio) : IClassFixture<StudioFixture>, IDisposable
{
    private const int CardsInPrize = 80;

    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;
    private readonly RealServers _servers = new(7);
    private TestProgram _game = null!;
    private double _days;

    private static int Cards => Debug.Caches!.CollectionCache.Collection.Sum(static card => card.Amount);

    [Fact]
    public void League_prize_is_received_once_even_if_opening_it_is_interrupted()
    {
        Start();
        _game.Run(5);
        // The game schedules its reminders when the window is minimised.
        _game.Host.Application.SetPaused(true);
        _game.Dispose();
        _days = 3;
        Start();
        _game.EnterHome();
        // Makes it look as if the player had won 200 battles since the season started.
        EnvPlayerPrefs.SetInt("playerWinsStartOfSeason1", -200);
        EnvPlayerPrefs.Save();
        for (var startDay = _days; _game.Find("RANKED #1 LAST SEASON") == null; ComeBack())
            Assert.True(++_days <= startDay + 4);
        _game.TakeScreenPictures(studio, "League_prize");
        var cards = Cards;

        foreach (var loss in (Loss[])[Loss.Request, Loss.Response])
        {
            _servers.Connection.ChooseLoss = route => route == Routes.OpenChest.Name ? loss : Loss.None;
            _game.Tap("OPEN");
            _game.RunUntil(() => _game.FindAll<ChestOpeningView>().Count > 0, within: 5);
            _game.Run(1);
            Assert.Equal(cards, Cards);
            ComeBack();
            Assert.Equal(loss == Loss.Request, _game.Find("RANKED #1 LAST SEASON") != null);
        }

        Assert.Equal(cards + CardsInPrize, Cards);
        Assert.Empty(_game.Errors);
    }

    public void Dispose()
    {
        _game.Dispose();
        _servers.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    private void Start()
    {
        _game = new TestProgram(_servers, Path.Combine(_folder, "player"));
        _game.Sleep(_days * 86400);
    }

    private void ComeBack()
    {
        _game.Dispose();
        Start();
        _game.EnterHome();
    }
}
