using System.Numerics;
using Engine.Graphics;
using Engine.Interface;

namespace Engine.Tests.Interface;

public sealed class ScrollTests
{
    private readonly TestScreen _screen = new();
    private readonly ScrollArea _area;
    private readonly Grid _grid;
    private int _clicks;

    public ScrollTests()
    {
        _area = TestScreen.Add<ScrollArea>(_screen.Page, 0, 0, 400, 800);
        _grid = TestScreen.Add<Grid>(_area.Object, 0, 0, 400, 0);
        _grid.Rectangle.Anchor = Anchor.StretchTop;
        _grid.Rectangle.Offset = _grid.Rectangle.SizeOffset = Vector2.Zero;
        _grid.CellSize = new Vector2(400, 90);
        _grid.Spacing = new Vector2(0, 10);
        _grid.FitsContent = true;
        _area.Content = _grid.Rectangle;
        for (var i = 0; i < 200; i++)
        {
            var cell = _screen.AddButton(0, 0, 10, 10, _grid.Object);
            cell.Clicked += () => _clicks++;
            cell.Object.CreateChild("Name").Add(new Text { Content = $"Player {i}" });
        }
        _screen.Run();
    }

    private float Scrolled => _grid.Rectangle.Offset.Y;

    [Fact]
    public void List_hidden_during_a_drag_springs_back_when_shown_again()
    {
        _screen.Send(PointerAction.Press, 200, 700);
        _screen.Run();
        _screen.Send(PointerAction.Move, 200, 300);
        _screen.Run();
        Assert.InRange(Scrolled, -400, -50);

        _area.Object.ActiveSelf = false;
        _screen.Run();
        _screen.Send(PointerAction.Release, 200, 300);
        _screen.Run();
        _area.Object.ActiveSelf = true;
        _screen.Run(200);

        Assert.Equal(0, Scrolled, 0.5f);
    }

    [Fact]
    public void Clicking_or_dragging_on_the_scroll_bar_scrolls_the_list()
    {
        var track = TestScreen.Add<Image>(_screen.Page, 400, 0, 20, 800);
        track.Object.Add(new ScrollBar { Area = _area });
        var thumb = TestScreen.Add<Image>(track.Object, 0, 0, 20, 0);
        thumb.ReceivesHits = false;
        thumb.Rectangle.Anchor = Anchor.StretchTop;
        thumb.Rectangle.Offset = thumb.Rectangle.SizeOffset = Vector2.Zero;
        _area.Thumb = thumb.Rectangle;
        _screen.Run();
        var end = _grid.Rectangle.Size.Y - 800;

        _screen.Click(410, 400);
        _screen.Run();
        Assert.Equal(end / 2, Scrolled, 1f);

        _screen.Send(PointerAction.Press, 410, 390);
        _screen.Run();
        Assert.Equal(end / 2, Scrolled, 1f);
        foreach (var (y, scrolled) in new[] { (590f, end / 4), (5000f, 0), (-5000f, end) })
        {
            _screen.Send(PointerAction.Move, 410, y);
            _screen.Run();
            Assert.Equal(scrolled, Scrolled, 250f);
        }
    }

    [Fact]
    public void Flicked_list_coasts_to_a_stop_unless_it_is_tapped_first()
    {
        Assert.Equal(200 * 100 - 10, _grid.Rectangle.Size.Y);

        Drag(from: 200, to: 500, frames: 6);
        Assert.InRange(Scrolled, 290, 400);
        _screen.Run(200);
        Assert.InRange(Scrolled, 500, 2000);
        var rest = Scrolled;
        _screen.Run();
        Assert.Equal(rest, Scrolled);

        Drag(from: 100, to: 700, frames: 2);
        _screen.Run(2);
        _screen.Click(200, 400);
        var stopped = Scrolled;
        _screen.Run(10);
        Assert.Equal(stopped, Scrolled, 1f);
        Assert.Equal(0, _clicks);
    }

    [Fact]
    public void List_dragged_past_its_start_springs_back_without_clicking_a_cell()
    {
        Drag(from: 200, to: 500, frames: 6);
        for (var i = 0; i < 6; i++)
            Drag(from: 700, to: 10, frames: 3);
        Assert.InRange(Scrolled, -800, -50);
        _screen.Run(300);

        Assert.Equal(0, Scrolled, 0.5f);
        Assert.Equal(0, _clicks);
    }

    [Fact]
    public void Scrolling_a_list_of_200_cells_allocates_no_memory()
    {
        var drawList = new DrawList();
        Frames(30);
        Assert.Equal(0, Allocations.Measure(() => Frames(30)));
        Assert.InRange(drawList.QuadCount, 1, 200);

        void Frames(int count)
        {
            for (var i = 0; i < count; i++)
            {
                _grid.Rectangle.Offset += new Vector2(0, 10);
                _screen.Run();
                drawList.Begin(_screen.Host.Display.Size);
                _screen.Host.Interface.Draw(drawList);
            }
        }
    }

    private void Drag(float from, float to, int frames)
    {
        _screen.Send(PointerAction.Press, 200, from);
        for (var i = 1; i <= frames; i++)
        {
            _screen.Send(PointerAction.Move, 200, float.Lerp(from, to, (float)i / frames));
            _screen.Run();
        }
        _screen.Send(PointerAction.Release, 200, to);
        _screen.Run();
    }
}
