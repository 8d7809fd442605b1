using Engine;
using Engine.Content;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Tests;

/// <summary>The game without a window.</summary>
public sealed class TestGame : TestWindow
{
    private static readonly Lazy<ContentLibrary> Shipped = new(static () => ContentLibrary.Load(ContentFolder.Path, ["battle", "client", "presentation", "screens"], typeof(AppDelegate).Assembly, typeof(GameData).Assembly));

    public TestGame()
    {
        App = new AppDelegate(Library);
        Host.Build("Application", root => root.Add(App));
    }

    public static ContentLibrary Library => Shipped.Value;

    public AppDelegate App { get; }

    public SceneWireframe Wireframe => App.Wireframe;

    /// <summary>Shows the home page to a player, who has come to a step of the tutorial.</summary>
    public TestAccount EnterHome(Func<TestAccount> create, TutorialStep step = TutorialStep.Completed)
    {
        Run(0.1);
        var account = create();
        while (account.Caches.TutorialCache.CurrentStep != step)
            account.Caches.TutorialCache.Skip();
        Wireframe.ViewControllerFactory = new ViewControllerFactory(
            Library, App.BasicVcFactory, account.Configs, account.Caches, account.Clients, new ViewFactory(Library), BattleFactories.Create(Library));
        Wireframe.PresentPageHolder();
        Run(0.5);
        return account;
    }
}
