using System.Numerics;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Interface;

/// <summary>A host with a single page. Tests place elements on it in interface units, relative to its bottom left.</summary>
internal sealed class TestScreen : IDisposable
{
    public TestScreen()
    {
        Page = Host.Build("Page", page =>
        {
            page.Add<Canvas>();
            page.Rectangle!.Stretch();
        });
    }

    public EngineHost Host { get; } = new();

    public SceneObject Page { get; }

    public static T Add<T>(SceneObject parent, float x, float y, float width, float height) where T : Component, new()
    {
        var child = parent.CreateChild(typeof(T).Name);
        child.Add(new Rectangle());
        var area = child.Rectangle!;
        area.Anchor = Anchor.BottomLeft;
        area.Offset = new Vector2(x, y);
        area.Size = new Vector2(width, height);
        return child.Add<T>();
    }

    public Button AddButton(float x, float y, float width, float height, SceneObject? parent = null)
    {
        var button = Add<Button>(parent ?? Page, x, y, width, height);
        button.Object.Add<Image>();
        return button;
    }

    public void Send(PointerAction action, float x, float y) => Host.Interface.Pointer.Send(new PointerInput(action, new Vector2(x, y)));

    public void Click(float x, float y)
    {
        Send(PointerAction.Press, x, y);
        Send(PointerAction.Release, x, y);
        Run(2);
    }

    public void Run(int frames = 1)
    {
        for (var i = 0; i < frames; i++)
            Host.Advance(1 / 60.0);
    }

    public void Dispose() => Host.Dispose();
}
