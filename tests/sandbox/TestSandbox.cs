using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Taloran.Client.App;
using Taloran.Client.Game;
using Taloran.Client.Game.Input;
using Taloran.Client.Tests;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Sample.Tests;

/// <summary>The sandbox without a window, with methods to tap and drag on the battlefield.</summary>
public sealed class TestSandbox : TestWindow
{
    private const double IntroductionTime = 1.7;

    private static readonly Lazy<ContentLibrary> LazyLibrary = new(Load);

    /// <param name="createTransport">Creates the transport for battles between several sandboxes.</param>
    public TestSandbox(Func<ITransport>? createTransport = null)
    {
        Preferences.SetUpFirstBattle();
        SampleDelegate.Open(Host, LazyLibrary.Value, createTransport);
    }

    public static ContentLibrary Library => LazyLibrary.Value;

    /// <summary>The entities of the presentation, including those that the fog hides.</summary>
    public State State => PresentationWorld.Find()!.State;

    /// <summary>The open build menu, or null.</summary>
    public TerrainMandala? BuildMenu => Find("TerrainMandala")?.Get<TerrainMandala>();

    private Camera Camera => Host.FindByTag("MainCamera")!.Get<Camera>()!;

    /// <summary>Starts a battle against an opponent who does nothing. Both players start with the given number of swordsmen.</summary>
    public static TestSandbox StartAlone(int swordsmen)
    {
        var game = new TestSandbox();
        Preferences.Mode = Preferences.PlayMode.Alone;
        Preferences.HomeDeck = Preferences.HomeDeck with { Cards = [new("swordsman", 1, swordsmen), new("catapult", 1, 0)] };
        Preferences.VisitorDeck = Preferences.HomeDeck;
        game.StartBattle();
        return game;
    }

    /// <summary>Taps PLAY and waits for the end of the introduction.</summary>
    public void StartBattle()
    {
        Run(0.1);
        Tap("PLAY");
        Run(IntroductionTime);
    }

    /// <summary>Sets the duration of the current battle.</summary>
    public void SetDuration(int seconds)
    {
        foreach (var referee in new[] { SimulationWorld.Find()!.State.FindReferee()!, State.FindReferee()! })
            referee.Rules = referee.Rules with { Duration = seconds };
    }

    public TerrainEntity Terrain(string node) => State.FindOne<TerrainEntity>(terrain => terrain.NodeId == node)!;

    /// <summary>Returns the pixel where a position on the battlefield is shown.</summary>
    public Vector2 ToScreen(Vector3 position) => Camera.ToScreen(position);

    public void Tap(TerrainEntity terrain) => Tap(ToScreen(terrain.Position));

    /// <summary>Drags from one position on the battlefield to another.</summary>
    public void DragOnField(Vector3 from, Vector3 to) => Drag(ToScreen(from), ToScreen(to), 0.25);

    /// <summary>Opens a terrain's menu and taps one of its cards.</summary>
    public void Build(TerrainEntity terrain, string card)
    {
        if (BuildMenu?.Terrain.Entity != terrain)
            Tap(terrain);
        Run(0.35);
        // The menu closes automatically if the battle ends while it is open.
        if (BuildMenu is { } menu)
            Tap(menu.Cards.First(offer => offer.CardData.Key == card).Rectangle.Bounds.Centre);
    }

    private static ContentLibrary Load() =>
        ContentLibrary.Load(ContentFolder.Path, typeof(SampleDelegate).Assembly, typeof(AppDelegate).Assembly, typeof(GameData).Assembly);
}
