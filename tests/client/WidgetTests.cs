/*
 * Checks small view components by building them on the host of a TestGame and reading their state
 * back. Only the grid test runs frames, because its cells must be arranged first; the others check
 * what is true as soon as the object is built or the value is set.
 */
using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Interface;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Tests;

public sealed class WidgetTests : IDisposable
{
    private readonly TestGame _game = new();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Offsets are listed in the order the cells were created, with y pointing up. In the first
    /// case three cells fill the row at 50, and the remaining two sit at -50 and 50 in the row
    /// below. In the vertical case two columns hold two cells each and the fifth cell is alone at
    /// height 0.
    /// </summary>
    [Theory]
    [InlineData(false, false, "-100,50 0,50 100,50 -50,-50 50,-50")]
    [InlineData(false, true, "100,50 0,50 -100,50 150,-50 50,-50")]
    [InlineData(true, false, "-100,50 -100,-50 0,50 0,-50 100,0")]
    public void Incomplete_last_row_or_column_of_a_grid_is_centred(bool vertical, bool fromRight, string expected)
    {
        var page = _game.AddPage();
        page.Rectangle!.Size = new Vector2(400, 300);
        page.Add(new FlexGridLayoutGroup { Columns = 3, Vertical = vertical, FromRight = fromRight, Align = Anchor.Center });
        for (var i = 0; i < 5; i++)
            page.CreateChild("Cell").Add(new Image());
        _game.Run(0.1);

        var middle = page.Rectangle!.Bounds.Centre;
        // Dividing by the display scale makes the expected numbers independent of the window's
        // size.
        var offsets = page.Children.Select(cell => (cell.Rectangle!.Bounds.Centre - middle) / _game.Host.Display.Scale);
        Assert.Equal(expected, string.Join(' ', offsets.Select(static offset => $"{offset.X:0},{offset.Y:0}")));
    }

    [Fact]
    public void Object_with_a_SelfDestruct_component_is_hidden_immediately() =>
        Assert.False(_game.Host.Build("Gone", static root => root.Add<SelfDestruct>()).Active);

    [Fact]
    public void Object_is_hidden_on_platforms_it_is_not_meant_for()
    {
        Assert.False(_game.Host.Build("Phone", static root => root.Add(new PlatformCompliance { PlatformsToEnable = ["android"] })).Active);
        Assert.True(_game.Host.Build("Desktop", static root => root.Add(new PlatformCompliance { PlatformsToDisable = ["android"] })).Active);
    }

    [Fact]
    public void Particle_colour_does_not_go_beyond_its_maximum()
    {
        var sparks = _game.Host.Build("Sparks", static root =>
        {
            root.Add<ParticleSystem>();
            root.Add(new LerpParticleSystemColor { MinColor = Color.Black, MaxColor = Color.White });
        });
        // The value lies far above 1, so the colour must stop at the maximum.
        sparks.Get<LerpParticleSystemColor>()!.Set(7);
        Assert.Equal(Color.White, sparks.Get<ParticleSystem>()!.Color);
    }
}
