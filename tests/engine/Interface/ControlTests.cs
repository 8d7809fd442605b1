using System.Numerics;
using Engine.Graphics;
using Engine.Interface;

namespace Engine.Tests.Interface;

public sealed class ControlTests
{
    [Fact]
    public void Focused_text_field_handles_editing_keys_and_limits_the_text_length()
    {
        using var screen = new TestScreen();
        var field = screen.Page.CreateChild("Field");
        field.Add(new Image());
        field.Rectangle!.Size = new Vector2(400, 60);
        var text = field.CreateChild("Text").Add<Text>();
        text.Rectangle.Stretch();
        text.Align = Anchor.Left;
        var input = (TextInput)field.Add(new TextInput { Display = text, Limit = 8 });
        var submitted = "";
        input.Submitted += name => submitted = name;

        screen.Host.Interface.Type("x");
        screen.Click(375, 667);
        foreach (var letter in "<Row\ud83d\ude00 an>!")
            screen.Host.Interface.Type(letter.ToString());
        screen.Host.Interface.PressEditKey(EditKey.Backspace);
        screen.Host.Interface.PressEditKey(EditKey.Home);
        screen.Host.Interface.PressEditKey(EditKey.Delete);
        screen.Click(375 - 200, 667);
        screen.Host.Interface.Type("A");
        screen.Host.Interface.PressEditKey(EditKey.Enter);
        screen.Click(10, 10);
        screen.Host.Interface.Type("z");

        Assert.Equal("ARow an", submitted);
        Assert.Equal("ARow an", text.Content);

        screen.Click(375, 667);
        screen.Host.Interface.PressEditKey(EditKey.SelectAll);
        screen.Host.Interface.Type("M");
        screen.Host.Interface.Type("a");
        Assert.Equal("Ma", text.Content);
        screen.Host.Interface.PressEditKey(EditKey.SelectAll);
        screen.Host.Interface.PressEditKey(EditKey.Backspace);
        Assert.Equal("", text.Content);
    }

    [Fact]
    public void Text_field_keeps_corrections_made_by_its_Changed_handler()
    {
        using var screen = new TestScreen();
        var text = TestScreen.Add<Text>(screen.Page, 100, 100, 200, 40);
        var input = (TextInput)text.Object.Add(new TextInput { Display = text });
        input.Changed += value => input.Content = value.Replace("x", "");
        screen.Host.Interface.SetFocus(input);

        screen.Host.Interface.Type("axx");
        screen.Host.Interface.Type("b");

        Assert.Equal("ab", input.Content);
    }

    [Fact]
    public void Text_field_scrolls_to_keep_the_caret_in_view_until_it_loses_the_focus()
    {
        using var screen = new TestScreen();
        var text = TestScreen.Add<Text>(screen.Page, 100, 100, 200, 40);
        text.Align = Anchor.Left;
        var input = (TextInput)text.Object.Add(new TextInput { Display = text });
        screen.Host.Interface.SetFocus(input);

        screen.Host.Interface.Type("ab" + new string('m', 60) + "!");
        screen.Run();
        Assert.EndsWith("m!", text.Content);
        Assert.InRange(text.Extent.X, 100, 200);
        var caret = text.Object.Find("Caret")!.Rectangle!;
        Assert.InRange(caret.Bounds.Centre.X, 250, 305);
        screen.Host.Interface.PressEditKey(EditKey.Home);
        screen.Run();
        Assert.StartsWith("abm", text.Content);
        Assert.InRange(caret.Bounds.Centre.X, 95, 105);
        screen.Host.Interface.SetFocus(null);
        Assert.Equal(input.Content, text.Content);
    }

    [Fact]
    public void Formatting_tags_are_applied_in_Markup_but_shown_as_text_in_Content()
    {
        using var screen = new TestScreen();
        var text = TestScreen.Add<Text>(screen.Page, 0, 0, 1000, 100);
        text.Content = "Bob";
        var width = text.Extent.X;

        text.Content = "<color=#f00>Bob";
        Assert.True(text.Extent.X > 3 * width);
        text.Markup = "<color=#f00>Bob";
        Assert.Equal(width, text.Extent.X, 0.01f);
        text.Content = text.Content;
        Assert.True(text.Extent.X > 3 * width);
    }

    [Fact]
    public void Arrow_keys_move_the_caret_in_display_order_in_bidirectional_text()
    {
        using var screen = new TestScreen();
        var field = TestScreen.Add<Image>(screen.Page, 100, 100, 200, 40).Object;
        var text = TestScreen.Add<Text>(field, 0, 0, 200, 40);
        text.Align = Anchor.Left;
        var input = (TextInput)field.Add(new TextInput { Display = text });
        input.Content = "abאבג";

        // Displayed as "ab", followed by the Hebrew letters in reverse order.
        screen.Click(290, 120);
        screen.Run();
        var caret = text.Object.Find("Caret")!.Rectangle!;
        var end = caret.Bounds.Centre.X;
        screen.Host.Interface.PressEditKey(EditKey.Right);
        screen.Run();
        Assert.True(caret.Bounds.Centre.X > end);
        screen.Host.Interface.Type("1");
        Assert.Equal("abאב1ג", input.Content);

        screen.Host.Interface.PressEditKey(EditKey.End);
        screen.Host.Interface.PressEditKey(EditKey.Left);
        screen.Host.Interface.Type("2");
        Assert.Equal("a2bאב1ג", input.Content);

        input.Content = "אב";
        screen.Host.Interface.PressEditKey(EditKey.Home);
        screen.Host.Interface.PressEditKey(EditKey.Left);
        screen.Host.Interface.Type("3");
        Assert.Equal("א3ב", input.Content);

        // The caret moves past a letter with its vowel and tone mark in a single step.
        input.Content = "ที่นี่";
        screen.Host.Interface.PressEditKey(EditKey.Home);
        screen.Host.Interface.PressEditKey(EditKey.Right);
        screen.Host.Interface.Type("4");
        Assert.Equal("ที่4นี่", input.Content);
        screen.Host.Interface.PressEditKey(EditKey.Delete);
        Assert.Equal("ที่4", input.Content);
    }

    [Fact]
    public void Button_keeps_the_sprite_that_its_click_handler_sets()
    {
        using var screen = new TestScreen();
        var sprites = SpriteAtlas.LoadAll(Path.Combine(ContentFolder.Path, "art"))
            .SelectMany(static a => a.Sprites)
            .Where(static s => s.Pressed != null)
            .Take(2)
            .ToArray();
        var button = screen.AddButton(100, 100, 200, 40);
        var image = button.Get<Image>()!;
        image.Sprite = sprites[0];
        button.Clicked += () => image.Sprite = sprites[1];

        screen.Click(150, 120);

        Assert.Same(sprites[1], image.Sprite);
    }

    [Fact]
    public void SetQuietly_changes_a_control_without_raising_its_event()
    {
        using var screen = new TestScreen();
        var changes = 0;
        var toggle = TestScreen.Add<Toggle>(screen.Page, 0, 0, 10, 10);
        toggle.On = screen.Page.CreateChild("Mark");
        toggle.Changed += _ => changes++;
        var slider = TestScreen.Add<Slider>(screen.Page, 0, 0, 10, 10);
        slider.Changed += _ => changes++;
        var text = TestScreen.Add<Text>(screen.Page, 0, 0, 100, 10);
        var input = (TextInput)text.Object.Add(new TextInput { Display = text });
        input.Changed += _ => changes++;

        toggle.SetQuietly(true);
        slider.SetQuietly(2);
        input.SetQuietly("name");

        Assert.Equal((0, true, true, 1f, "name", "name"), (changes, toggle.IsOn, toggle.On.ActiveSelf, slider.Value, input.Content, text.Content));
    }

    [Fact]
    public void Slider_is_full_when_the_pointer_is_dragged_past_its_end()
    {
        using var screen = new TestScreen();
        var slider = TestScreen.Add<Slider>(screen.Page, 100, 100, 200, 40);
        slider.Fill = slider.Object.Add<Image>();

        screen.Send(PointerAction.Press, 150, 120);
        screen.Run();
        Assert.Equal(0.25f, slider.Value);
        screen.Send(PointerAction.Move, 500, 400);
        screen.Run();

        Assert.Equal(1, slider.Fill.FillAmount);
    }

    [Fact]
    public void Row_layout_centres_visible_controls_and_adapts_to_the_text_width()
    {
        using var screen = new TestScreen();
        var row = TestScreen.Add<Stack>(screen.Page, 100, 0, 400, 100);
        (row.Horizontal, row.Spacing, row.Align) = (true, new Vector2(10), Anchor.Center);
        var icon = TestScreen.Add<Image>(row.Object, 0, 0, 40, 40);
        var price = row.Object.CreateChild("Price").Add<Text>();
        (price.Content, price.FitsWidth) = ("1 200", true);

        screen.Run();

        var (left, right) = (icon.Rectangle.Bounds, price.Rectangle.Bounds);
        Assert.Equal(10, right.Min.X - left.Max.X, 2f);
        Assert.Equal(600, left.Min.X + right.Max.X, 2f);
        Assert.Equal(50, left.Centre.Y, 2f);
        Assert.InRange(right.Size.X, 40, 80);

        price.Object.ActiveSelf = false;
        screen.Host.Interface.Arrange();
        Assert.Equal(300, icon.Rectangle.Bounds.Centre.X, 2f);
    }

    [Theory]
    [InlineData(false, 350)]
    [InlineData(true, 600)]
    public void Long_text_is_limited_to_the_width_of_its_row_unless_the_row_can_grow(bool grows, float width)
    {
        using var screen = new TestScreen();
        var row = TestScreen.Add<Stack>(screen.Page, 0, 0, 400, 100);
        (row.Horizontal, row.Spacing, row.FitsContent) = (true, new Vector2(10), grows);
        TestScreen.Add<Image>(row.Object, 0, 0, 40, 40);
        var text = row.Object.CreateChild("Text").Add<Text>();
        (text.Content, text.FitsWidth) = (new string('m', 30), true);

        screen.Run();

        Assert.InRange(text.Rectangle.Size.X, width - 50, grows ? 1000 : width);
    }

    [Fact]
    public void Dragged_object_is_dropped_on_the_object_under_the_pointer()
    {
        using var screen = new TestScreen();
        var drops = new List<string>();
        screen.AddButton(0, 0, 100, 100).Object.Add(new Drag());
        screen.AddButton(300, 0, 100, 100).Object.Add(new Drop(drops));

        screen.Send(PointerAction.Press, 50, 50);
        screen.Send(PointerAction.Move, 350, 50);
        screen.Send(PointerAction.Release, 350, 50);
        screen.Run(2);

        Assert.Equal(["Button"], drops);
    }

    private sealed class Drag : Scenes.Component, IDragHandler
    {
        public void OnDragStarted(PointerEvent drag)
        {
        }

        public void OnDragged(PointerEvent drag)
        {
        }

        public void OnDragEnded(PointerEvent drag)
        {
        }
    }

    private sealed class Drop(List<string> drops) : Scenes.Component, IDropHandler
    {
        public void OnDropped(PointerEvent drop) => drops.Add(drop.Dragged!.Name);
    }

    [Theory]
    [InlineData(750, 1334, false, 20)]
    [InlineData(375, 667, false, 28)]
    [InlineData(360, 420, false, 31.2f)]
    [InlineData(360, 420, true, 26)]
    public void Text_is_enlarged_in_small_windows_as_far_as_there_is_room(int width, int height, bool onBar, float size)
    {
        using var screen = new TestScreen();
        screen.Host.Display.Resize(new Vector2(width, height));
        var bar = TestScreen.Add<Image>(screen.Page, 0, 0, 200, 26).Object;
        var text = TestScreen.Add<Text>(bar, 0, 0, 200, 26);
        if (onBar)
            text.Rectangle.Stretch();
        (text.Content, text.Size) = ("1 234", 20);

        Assert.Equal(size, text.Extent.Y, 0.1f);
    }
}
