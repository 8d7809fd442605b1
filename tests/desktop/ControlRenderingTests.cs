/*
 * Draws one page with the common controls in varied states, takes a screenshot and checks that a
 * held button shifts its label. The test builds the page through the Add helpers, which place
 * everything from the top left corner, then simulates a click, typing, a held press and scrolling
 * before the picture is taken. The sprites come from one atlas dictionary shared by all helpers.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests;

public sealed class ControlRenderingTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    /// <summary>
    /// Sprite names must be unique across all atlases, since a duplicate key makes ToDictionary
    /// throw.
    /// </summary>
    private static readonly Dictionary<string, Sprite> Atlas =
        SpriteAtlas.LoadAll(Path.Combine(ContentFolder.Path, "art")).SelectMany(a => a.Sprites).ToDictionary(s => s.Name);

    [PictureFact]
    public void Label_moves_down_while_its_button_is_pressed()
    {
        using var host = new EngineHost();
        // This is 1.5 times 750 by 1334, the area that the coordinates below fill: the veil is 750
        // wide and ends at 920 + 414 = 1334.
        host.Display.Resize(new Vector2(1125, 2001));
        var page = host.Build("Page", p =>
        {
            p.Add<Canvas>();
            p.Add(new Image { Color = Color.Parse("#9dbba0") });
            p.Rectangle!.Stretch();
        });
        var pressed = AddButtons(page);
        AddBars(page);
        var list = AddList(page);
        var input = AddField(page);
        AddVeil(page);
        var ghost = page.CreateChild("Ghost");
        ghost.Add(new DragPreview { Source = pressed });
        ghost.Add<CanvasGroup>().Alpha = 0.6f;
        Place(ghost, 560, 150, 170, 84);
        host.Advance(1 / 60.0);

        // The click has to come before the typing, so that the field receives the text.
        Click(host, input.Rectangle.Bounds.Centre);
        host.Interface.Type("Rowan");
        // No release follows, so the button is still held when the picture is taken. Six frames
        // give the press 0.1 seconds to take effect.
        host.Interface.Pointer.Send(new PointerInput(PointerAction.Press, pressed.Rectangle!.Bounds.Centre));
        for (var i = 0; i < 6; i++)
            host.Advance(1 / 60.0);
        // Positive y points up, so the rows move up by 130 and later ones come into view. A row
        // and its gap take 64 + 10 = 74, so the list is caught between two rows, which shows how
        // its edge cuts them off.
        list.Offset += new Vector2(0, 130);
        host.Advance(1 / 60.0);

        studio.TakeScreenshot(host);

        Assert.True(pressed.Rectangle!.ContentShift.Y < 0);
    }

    /// <summary>
    /// Returns the orange button, which the test presses and the drag preview copies. The four
    /// buttons start at 20, 200, 380 and 560, so the last one ends at 730, inside the page.
    /// </summary>
    private static SceneObject AddButtons(SceneObject page)
    {
        SceneObject? pressed = null;
        var x = 20f;
        foreach (var (color, label) in new[] { ("green", "Upgrade"), ("orange", "Battle"), ("blue", "Info"), ("grey", "Give up") })
        {
            var button = Add(page, x, 20, 170, 84, new Image { Sprite = Atlas[$"button_{color}_84"] });
            button.Add(new Button());
            Add(button, 0, 0, 170, 78, new Text { Content = label, Size = 34, Outline = 3, Drop = 2 });
            if (color == "orange")
                pressed = button;
            x += 180;
        }
        return pressed!;
    }

    private static void AddBars(SceneObject page)
    {
        var y = 130f;
        // The share is not computed from the text: 340 / 500 matches 0.68, while 12 / 10 exceeds
        // its goal and is given a full bar.
        foreach (var (color, share, text) in new[] { ("blue", 0.68f, "340 / 500"), ("green", 1f, "12 / 10"), ("gold", 0.1f, "MAX") })
        {
            Add(page, 20, y, 300, 34, new Image { Sprite = Atlas["bar_34"] });
            Add(page, 20, y, 300, 34, new Image { Sprite = Atlas[$"fill_{color}_34"], FillMode = FillMode.FromLeft, FillAmount = share });
            Add(page, 20, y, 300, 34, new Text { Content = text, Size = 22, Outline = 2, Drop = 1 });
            y += 46;
        }
        // A width of 0 makes Add use the sprite's own size.
        Add(page, 400, 130, 0, 0, new Image { Sprite = Atlas["ring"] });
        Add(page, 400, 130, 0, 0, new Image { Sprite = Atlas["ring_fill"], FillMode = FillMode.Clockwise, FillAmount = 0.64f });
    }

    private static Rectangle AddList(SceneObject page)
    {
        var panel = Add(page, 40, 290, 670, 520, new Image { Sprite = Atlas["panel"] });
        Add(panel, 80, -34, 510, 78, new Image { Sprite = Atlas["ribbon_blue"] });
        Add(panel, 80, -34, 510, 70, new Text { Content = "RANKING", Size = 44, Outline = 4, Drop = 3 });
        var area = new ScrollArea();
        Add(panel, 30, 50, 600, 440, area);
        var track = Add(panel, 634, 50, 12, 440, new Image { Sprite = Atlas["scroll_track"] });
        area.Thumb = Add(track, 0, 0, 12, 0, new Image { Sprite = Atlas["scroll_thumb"] }).Rectangle;
        area.Thumb!.Pivot = new Vector2(0, 0.5f);
        area.Thumb.SizeOffset = new Vector2(12, 0);
        var rows = area.Object.CreateChild("Rows");
        // Twenty rows need 20 * 64 + 19 * 10 = 1470 units in an area 440 high, so there is enough
        // to scroll.
        rows.Add(new Grid { CellSize = new Vector2(600, 64), Spacing = new Vector2(0, 10), FitsContent = true });
        // The rows stretch to the width of the scroll area, with no extra size, and hang from its
        // top.
        rows.Rectangle!.Anchor = Anchor.StretchTop;
        rows.Rectangle!.SizeOffset = Vector2.Zero;
        area.Content = rows.Rectangle;
        for (var i = 1; i <= 20; i++)
        {
            var row = rows.CreateChild("Row");
            row.Add(new Image { Sprite = Atlas[i == 5 ? "row_self" : "row"] });
            Add(row, 20, 0, 60, 60, new Text { Content = $"{i}", Size = 27, Align = Anchor.Left, Color = Color.Parse("#4A2E1C") });
            Add(row, 90, 0, 300, 60, new Text { Content = $"Player with a rather long name {i}", Size = 27, Align = Anchor.Left, Color = Color.Parse("#4A2E1C") });
            Add(row, 440, 0, 140, 60, new Text { Content = $"{3500 - i * 70}", Size = 27, Align = Anchor.Right, Color = Color.Parse("#4A2E1C") });
        }
        return rows.Rectangle!;
    }

    private static TextInput AddField(SceneObject page)
    {
        var field = Add(page, 40, 830, 420, 64, new Image { Sprite = Atlas["text_field"] });
        var text = new Text { Size = 30, Align = Anchor.Left, Color = Color.Parse("#4A2E1C") };
        Add(field, 24, 0, 370, 60, text);
        // The input shows what is typed through the same text object that was placed in the field
        // above.
        return (TextInput)field.Add(new TextInput { Display = text });
    }

    private static void AddVeil(SceneObject page)
    {
        var veil = new Veil { Color = Color.Parse("#1F2A449E") };
        Add(page, 0, 920, 750, 414, veil);
        var round = new Hole();
        var square = new Hole { Corner = 24, Softness = 8 };
        // The veil refers to the holes as components, while their objects are children of the
        // page. They are therefore placed in page coordinates, not relative to the veil.
        veil.Holes = [round, square];
        page.CreateChild("Round").Add(round);
        page.CreateChild("Square").Add(square);
        // Object is only available once the hole has been added to a child, so placing comes last.
        Place(round.Object, 80, 1010, 200, 200);
        Place(square.Object, 400, 1000, 280, 220);
        // The rim extends 14 units beyond the hole on each side: 200 + 2 * 14 = 228.
        Add(round.Object, -14, -14, 228, 228, new Image { Sprite = Atlas["rim_circle"] });
    }

    /// <summary>
    /// Creates a child named after the type of its graphic and places it relative to the parent's
    /// top left corner. A width of 0 stands for the sprite's native size and is only allowed for an
    /// Image, as the cast throws for other graphics.
    /// </summary>
    private static SceneObject Add(SceneObject parent, float x, float y, float width, float height, Graphic graphic)
    {
        var child = parent.CreateChild(graphic.GetType().Name);
        child.Add(graphic);
        Place(child, x, y, width, height);
        if (width == 0)
            ((Image)graphic).UseNativeSize();
        return child;
    }

    private static void Place(SceneObject target, float x, float y, float width, float height)
    {
        var area = target.Rectangle!;
        area.Anchor = Anchor.TopLeft;
        // Callers measure y downwards from the top, but offsets point up, so 290 becomes -290.
        area.Offset = new Vector2(x, -y);
        area.Size = new Vector2(width, height);
    }

    /// <summary>
    /// Press and release arrive before the same frame; the two frames afterwards let the interface
    /// react.
    /// </summary>
    private static void Click(EngineHost host, Vector2 position)
    {
        host.Interface.Pointer.Send(new PointerInput(PointerAction.Press, position));
        host.Interface.Pointer.Send(new PointerInput(PointerAction.Release, position));
        host.Advance(1 / 60.0);
        host.Advance(1 / 60.0);
    }
}
