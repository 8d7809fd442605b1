using System.Numerics;
using Engine.Graphics;

namespace Engine.Tests.Graphics;

public sealed class DrawListTests
{
    [Fact]
    public void Batching_keeps_the_order_of_overlapping_quads()
    {
        var random = new Random(7);
        var pages = Enumerable.Range(0, 5).Select(_ => new MaskPage(16)).ToArray();
        var list = new DrawList();
        list.Begin(new Vector2(600));
        var boxes = new List<Box>();
        for (var i = 0; i < 400; i++)
        {
            var corner = new Vector2(random.Next(-20, 600), random.Next(-20, 600));
            boxes.Add(new Box(corner, corner + new Vector2(random.Next(1, 80), random.Next(1, 80))));
            // The colour identifies the quad.
            list.Add(pages[random.Next(5)], boxes[i], default, (uint)i);
        }

        var order = new int[400];
        for (var i = 0; i < list.QuadCount; i++)
            order[list.Vertices[4 * i].Color] = i + 1;

        Assert.InRange(list.Batches.Length, 5, 120);
        for (var later = 0; later < 400; later++)
        {
            for (var earlier = 0; earlier < later; earlier++)
            {
                if (order[earlier] > 0 && order[later] > 0 && boxes[earlier].Overlaps(boxes[later]))
                    Assert.True(order[earlier] < order[later], $"{earlier} was drawn over {later}");
            }
        }
    }

    [Fact]
    public void Clipping_a_quad_does_not_move_or_stretch_its_texture()
    {
        var page = new MaskPage(16);
        var list = new DrawList();
        list.Begin(new Vector2(100));
        list.Clip = new Box(new Vector2(10, 10), new Vector2(30, 30));
        var area = new Box(new Vector2(0, 20), new Vector2(40, 60));

        list.Add(page, area, new Box(Vector2.Zero, Vector2.One), 1);
        list.Add(page, [new(0, 60), new(40, 60), new(40, 20), new(0, 20)], [new(0, 0), new(1, 0), new(1, 1), new(0, 1)], 1);

        Assert.Equal(2, list.QuadCount);
        foreach (var corner in list.Vertices.AsSpan(0, 8))
        {
            Assert.InRange(corner.Position.X, 10, 30);
            Assert.InRange(corner.Position.Y, 20, 30);
            Assert.Equal(corner.Position.X / 40, corner.Texture.X, 4);
            Assert.Equal((60 - corner.Position.Y) / 40, corner.Texture.Y, 4);
        }
    }

    [Fact]
    public void Quads_outside_the_visible_area_are_not_drawn()
    {
        var list = new DrawList();
        list.Begin(new Vector2(100));
        foreach (var corner in new Vector2[] { new(-900, 0), new(900, 0), new(0, -900), new(0, 900) })
            list.Add([corner, corner + new Vector2(40, 0), corner + new Vector2(0, 40), corner + new Vector2(40)], [1, 1, 1, 1]);

        Assert.Equal(0, list.QuadCount);
    }

    [Fact]
    public void Clearing_the_glyph_cache_restores_its_initial_texture_size()
    {
        var glyphs = new GlyphCache();
        var font = Fonts.Of(FontWeight.Heavy);
        var (small, first) = (glyphs.Page.Width, glyphs.Get(font, font.GetGlyph('A'), 20));
        for (var size = 400; glyphs.Page.Width == small; size++)
            glyphs.Get(font, font.GetGlyph('A'), size);

        glyphs.Clear();

        Assert.Equal((small, first.Size), (glyphs.Page.Width, glyphs.Get(font, font.GetGlyph('A'), 20).Size));
    }
}
