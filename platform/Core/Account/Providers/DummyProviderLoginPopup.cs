/*
 * Builds a modal dialog in the scene and reports one text to the caller. Present creates a root
 * object with a canvas, adds the popup component to it, then nests the dimmed backdrop, the box,
 * the input row and two buttons through Add. A click on either button destroys the root, and with
 * it the whole dialog, and then passes null or the typed text to the callback. DummyProvider
 * relies on that callback to learn that the dialog is gone.
 */
using System.Numerics;
using Engine;
using Engine.Interface;
using Engine.Scenes;

namespace Orvalis.Platform.Account.Providers;

/// <summary>Asks developers for an email address. Created in code instead of from templates so that it works in every program.</summary>
internal sealed class DummyProviderLoginPopup : Component
{
    private static readonly Color Dim = new(0, 0, 0, 0.3f);
    private static readonly Color Paper = Color.Parse("#E8E4DC");
    private static readonly Color Ink = Color.Parse("#2B1D1A");

    /// <param name="completed">Receives the entered text, or null if the player cancelled.</param>
    public static DummyProviderLoginPopup Present(EngineHost host, string label, Action<string?> completed)
    {
        var root = host.Create("DummyProviderLoginPopup");
        // Covers everything that the game shows.
        root.Add(new Canvas { Order = int.MaxValue });
        // Runs after the canvas is added, because the ! asserts that root has a rectangle by this
        // point.
        root.Rectangle!.Stretch();
        var popup = root.Add<DummyProviderLoginPopup>();
        Add(root, Anchor.Stretch, 0, default, new Image { Color = Dim });
        var box = Add(root, Anchor.Center, 0, new Vector2(600, 400), new Image { Color = Paper }).Object;
        Add(box, Anchor.Top, -30, new Vector2(560, 50), new Text { Content = $"Login into {label}", Size = 36, Color = Ink });
        var row = Add(box, Anchor.Top, -110, new Vector2(540, 60), new Text { Content = "Email:", Size = 32, Align = Anchor.Left, Color = Ink }).Object;
        var field = Add(row, Anchor.Right, 0, new Vector2(430, 60), new Image()).Object;
        var typed = Add(field, Anchor.Center, 0, new Vector2(400, 60), new Text { Size = 32, Align = Anchor.Left, Color = Ink });
        // The text input draws into the separate Text created above, which is narrower (400) than
        // its white field (430) and so leaves a margin of 15 on both sides.
        var input = (TextInput)field.Add(new TextInput { Display = typed });
        Add(box, Anchor.Top, -190, new Vector2(540, 80), new Text { Content = "Add an email address to be associated with the current Player Account", Size = 28, Wraps = true, Color = Ink });
        popup.AddButton(box, Anchor.BottomLeft, "Cancel", () => completed(null));
        // Reads input.Content inside the lambda, so the callback gets the text at the time of the
        // click, not the text at creation.
        popup.AddButton(box, Anchor.BottomRight, "Log in", () => completed(input.Content));
        return popup;
    }

    /// <summary>
    /// An instance method, so that the click handler can reach the popup's own Object, which is the
    /// root.
    /// </summary>
    private void AddButton(SceneObject box, Anchor anchor, string label, Action clicked)
    {
        var background = Add(box, anchor, 20, new Vector2(280, 80), new Image()).Object;
        Add(background, Anchor.Center, 0, new Vector2(270, 70), new Text { Content = label, Size = 36, Color = Ink });
        background.Add<Button>().Clicked += () =>
        {
            Object.Destroy();
            clicked();
        };
    }

    /// <summary>
    /// Returns the graphic rather than its object, so callers take .Object from the result when
    /// they want to nest further children in it.
    /// </summary>
    private static T Add<T>(SceneObject parent, Anchor anchor, float y, Vector2 size, T graphic) where T : Graphic
    {
        var child = parent.CreateChild(typeof(T).Name);
        child.Add(graphic);
        graphic.Rectangle.Anchor = anchor;
        graphic.Rectangle.Offset = new Vector2(0, y);
        graphic.Rectangle.SizeOffset = size;
        return graphic;
    }
}
