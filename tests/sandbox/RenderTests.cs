using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Sample.Render;

namespace Taloran.Sample.Tests;

public sealed class RenderTests : IDisposable
{
    private readonly EngineHost _host = new(new HostSettings());

    [Fact]
    public void Overlapping_sprites_are_sorted_again_when_one_moves_or_is_removed()
    {
        var library = Parse("<Template name='Sorter'><DynamicIsometricSorter /></Template><Template name='Tree'><SpriteRenderer /><IsometricSort size='2 2' /></Template>");
        var sorter = _host.Instantiate(library.Template("Sorter")).Get<DynamicIsometricSorter>()!;
        var trees = new List<SceneObject>();
        // Three sprites above each other that overlap their neighbours, and one far below.
        foreach (var place in new Vector3[] { new(0, 5, 0), new(0, 2, 0), new(0, 3.5f, 0), new(0, -5, 0) })
        {
            trees.Add(_host.Instantiate(library.Template("Tree")));
            trees[^1].Position = place;
            sorter.Add(trees[^1]);
        }

        Assert.Equal([0, 2, 1, 1000], Layers());

        var lowest = trees[3].Get<IsometricSort>()!;
        var notes = new List<string>();
        lowest.OnOverlapAdded += other => notes.Add($"meets {other.IsometricOrder}");
        lowest.OnOverlapRemoved += other => notes.Add($"leaves {other.IsometricOrder}");
        trees[3].Position = new Vector3(0, 1, 0);
        sorter.Remove(trees[0]);

        Assert.Equal([0, 1, 0, 2], Layers());

        sorter.Remove(trees[3]);
        Assert.Equal(["meets 2000", "leaves 2000"], notes);
        lowest.StaticSort();
        Assert.Equal(-1000, trees[3].Get<SpriteRenderer>()!.Layer);
        lowest.ClearOrder();
        Assert.Equal(0, trees[3].Get<SpriteRenderer>()!.Layer);

        IEnumerable<int> Layers()
        {
            _host.Advance(0.1);
            return trees.Select(static tree => tree.Get<SpriteRenderer>()!.Layer);
        }
    }

    [Fact]
    public void Sprites_at_the_same_height_keep_their_drawing_order()
    {
        var library = Parse("<Template name='Sorter'><DynamicIsometricSorter /></Template><Template name='Tree'><SpriteRenderer /><IsometricSort size='2 2' /></Template>");
        var sorter = _host.Instantiate(library.Template("Sorter")).Get<DynamicIsometricSorter>()!;
        var trees = Enumerable.Range(0, 40).Select(_ => _host.Instantiate(library.Template("Tree"))).ToList();
        trees.ForEach(sorter.Add);
        _host.Advance(0.1);
        int[] Layers() => [.. trees.Select(static tree => tree.Get<SpriteRenderer>()!.Layer)];
        var first = Layers();

        _host.Advance(0.1);

        Assert.Equal(first, Layers());
    }

    [Fact]
    public void Sprite_lower_on_the_screen_is_drawn_in_front_of_those_it_overlaps()
    {
        var scene = _host.Instantiate(TestSandbox.Library.Template("SorterScene"));
        var sprites = new List<IsometricSort>();
        scene.CollectBelow(sprites);
        var overlaps = 0;
        for (var time = 0.0; time < 18; time += 0.1)
        {
            _host.Advance(0.1);
            foreach (var lower in sprites)
            {
                foreach (var higher in lower.Overlaps.Where(other => other.IsometricOrder > lower.IsometricOrder))
                {
                    Assert.True(lower.Get<SpriteRenderer>()!.Layer > higher.Get<SpriteRenderer>()!.Layer);
                    overlaps++;
                }
            }
        }

        Assert.InRange(overlaps, 100, 1000);
    }

    [Theory]
    [InlineData("FixedWidth", 400, 800, 10)]
    [InlineData("FixedHeight", 400, 800, 6)]
    [InlineData("ShowAll", 400, 800, 10)]
    [InlineData("ShowAll", 800, 400, 6)]
    public void Camera_fits_its_bounds_into_the_window_by_width_height_or_both(string policy, float width, float height, float size)
    {
        _host.Display.Resize(new Vector2(width, height));
        var camera = _host.Instantiate(Parse($"<Template name='Camera'><Camera /><GameCamera boundsX='10' boundsY='12' policy='{policy}' /></Template>").Template("Camera"));

        _host.Advance(0.1);

        Assert.Equal(size, camera.Get<Camera>()!.Size);
    }

    public void Dispose() => _host.Dispose();

    private static ContentLibrary Parse(string templates) => ContentLibrary.Parse([$"<Templates>{templates}</Templates>"], typeof(GameCamera).Assembly);
}
