using System.Numerics;
using Engine.Interface;

namespace Engine.Tests.Interface;

public sealed class ControlTests
{
    [Fact]
    public void A_field_takes_what_is_typed_where_it_was_clicked()
    {
        using var screen = new Screen();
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
        screen.Host.Interface.Press(EditKey.Backspace);
        screen.Host.Interface.Press(EditKey.Home);
        screen.Host.Interface.Press(EditKey.Delete);
        screen.Click(375 - 200, 667);
        screen.Host.Interface.Type("A");
        screen.Host.Interface.Press(EditKey.Enter);
        screen.Click(10, 10);
        screen.Host.Interface.Type("z");

        Assert.Equal("ARow an", submitted);
        Assert.Equal("ARow an", text.Content);
    }

    [Fact]
    public void A_slider_follows_the_finger_beyond_its_ends()
    {
        using var screen = new Screen();
        var slider = Screen.Add<Slider>(screen.Page, 100, 100, 200, 40);
        slider.Fill = slider.Object.Add<Image>();

        screen.Send(PointerAction.Press, 150, 120);
        screen.Run();
        Assert.Equal(0.25f, slider.Value);
        screen.Send(PointerAction.Move, 500, 400);
        screen.Run();

        Assert.Equal(1, slider.Fill.FillAmount);
    }

    [Fact]
    public void A_row_gives_texts_their_width_and_centres_what_is_shown()
    {
        using var screen = new Screen();
        var row = Screen.Add<Stack>(screen.Page, 100, 0, 400, 100);
        (row.Horizontal, row.Spacing, row.Align) = (true, new Vector2(10), Anchor.Center);
        var icon = Screen.Add<Image>(row.Object, 0, 0, 40, 40);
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

    [Fact]
    public void A_dragged_object_is_dropped_on_what_lies_under_the_finger()
    {
        using var screen = new Screen();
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
}
