using Engine;
using Engine.Content;
using Taloran.Client.App;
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
}
