using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Tests;

public sealed class DragTests(Engine.Tests.StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Fact]
    public void Card_can_be_dropped_only_into_an_empty_slot()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var page = game.AddPage();
        page.Add<DraggableArea>();
        var card = game.Host.Instantiate(TestGame.Library.Template("GoldButton"), parent: page);
        card.GetBelow<Text>()!.Content = "ARCHER";
        card.Add<InputDragHandler>();
        var (free, full) = (AddSlot(page, 3, 300), AddSlot(page, 4, -300));
        full.Object.CreateChild("Occupant");
        var dropped = new List<DropContext>();
        free.DropSignal += dropped.Add;
        full.DropSignal += dropped.Add;
        var (start, goal) = (card.Rectangle!.Bounds.Centre, free.Rectangle.Bounds.Centre);

        game.Send(PointerAction.Press, start);
        game.Send(PointerAction.Move, Vector2.Lerp(start, goal, 0.6f));
        game.Run(0.1);
        game.TakePictures(studio);
        game.Send(PointerAction.Release, goal);
        game.Run(0.1);
        game.Drag(start, full.Rectangle.Bounds.Centre, 0.2);

        Assert.Equal(new DropContext(3, card), Assert.Single(dropped));
        Assert.Equal(start, card.Rectangle!.Bounds.Centre);
        Assert.Equal(3, page.Children.Count);
    }

    [Fact]
    public void Drags_and_taps_are_reported_only_outside_buttons()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var page = game.AddPage();
        page.Get<Image>()!.Enabled = false;
        game.Host.Instantiate(TestGame.Library.Template("BlueButton"), parent: page);
        var drag = page.Add<TouchDrag>();
        var taps = 0;
        drag.TapHappened += _ => taps++;

        game.Send(PointerAction.Press, new Vector2(375, 667));
        game.Run(0.05);
        Assert.False(drag.IsDragging);
        game.Send(PointerAction.Release, new Vector2(375, 667));
        game.Run(0.1);
        game.Send(PointerAction.Press, new Vector2(375, 100));
        game.Send(PointerAction.Release, new Vector2(375, 100));
        game.Run(0.1);
        Assert.Equal(1, taps);

        game.Send(PointerAction.Press, new Vector2(375, 100));
        game.Run(1 / 60.0);
        game.Send(PointerAction.Move, new Vector2(375, 260));
        game.Run(1 / 60.0);
        Assert.Equal(0.4f, drag.InputDelta.Y, 4);
        game.Send(PointerAction.Release, new Vector2(375, 260));
        game.Run(0.1);
        Assert.Equal((false, 1), (drag.IsDragging, taps));
    }

    private static InputDropHandler AddSlot(SceneObject page, int index, float y)
    {
        var slot = page.CreateChild("Slot");
        slot.Add<Image>();
        slot.Rectangle!.Offset = new Vector2(0, y);
        slot.Rectangle!.Size = new Vector2(300, 100);
        return (InputDropHandler)slot.Add(new InputDropHandler { Index = index });
    }
}
