using System.Numerics;
using Engine.Interface;

namespace Engine.Tests.Interface;

public sealed class RectangleTests
{
    [Theory]
    [InlineData(750, 1334, 750, 1334)]
    [InlineData(1500, 2668, 750, 1334)]
    [InlineData(750, 1600, 750, 1600)]
    [InlineData(1334, 1334, 1334, 1334)]
    [InlineData(375, 1334, 750, 2668)]
    public void Page_fills_the_window_and_is_never_smaller_than_its_design_size(float width, float height, float pageWidth, float pageHeight)
    {
        using var screen = new TestScreen();

        screen.Host.Display.Resize(new Vector2(width, height));

        Assert.Equal(new Vector2(pageWidth, pageHeight), screen.Page.Rectangle!.Size);
        Assert.Equal(new Box(Vector2.Zero, new Vector2(width, height)), screen.Page.Rectangle!.Bounds);
    }

    [Fact]
    public void World_position_of_a_rectangle_depends_on_its_anchor_and_parent()
    {
        using var screen = new TestScreen();
        screen.Host.Display.Resize(new Vector2(1500, 2668));
        var panel = TestScreen.Add<Image>(screen.Page, 100, 200, 300, 400).Object;
        var corner = panel.CreateChild("Corner");
        corner.Add<Image>();
        corner.Rectangle!.Anchor = Anchor.TopRight;
        Assert.Equal(new Vector3(800, 1200, 0), corner.Position);

        panel.Rectangle!.Size = new Vector2(350, 400);
        Assert.Equal(new Vector3(900, 1200, 0), corner.Position);

        corner.Position = new Vector3(300, 500, 0);
        Assert.Equal(new Vector2(-300, -350), corner.Rectangle!.Offset);

        corner.SetParent(screen.Page);
        Assert.Equal(new Vector3(900, 1968, 0), corner.Position);

        corner.SetParent(panel, keepWorldPosition: true);
        Assert.Equal(new Vector3(900, 1968, 0), corner.Position);
    }

    [Fact]
    public void Canvas_fills_a_new_parent_and_adopts_the_parents_scale()
    {
        using var screen = new TestScreen();
        screen.Host.Display.Resize(new Vector2(1500, 2668));
        var popup = screen.Host.Build("Popup", p => p.Add<Canvas>());
        popup.Rectangle!.Stretch();

        popup.SetParent(screen.Page);

        Assert.Equal(screen.Page.Rectangle!.Bounds, popup.Rectangle!.Bounds);
        Assert.Equal(2, popup.Scale.X);
    }
}
