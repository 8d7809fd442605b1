using System.Numerics;
using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Buildings;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;
using Taloran.Art.Interface.Drawing;

namespace Taloran.Art.Battle.Field;

/// <summary>
/// Paints the forest that wide windows show beside the map: trees between two river banks. The left and right edges are
/// plain water, as in the images of maps, so that these images join in any order.
/// </summary>
public sealed class Woods
{
    /// <summary>Width in world units.</summary>
    private const float Width = 22.15f;

    private const float Near = -3, Far = 41;

    private readonly Skin _skin;
    private readonly SKCanvas _canvas;
    private readonly Painter _painter;
    private readonly Random _random = new(21);
    private readonly Dictionary<(int Kind, int Size), (Sprite Plant, Sprite Shadow)> _drawn = [];

    private Woods(Skin skin, SKCanvas canvas) => (_skin, _canvas, _painter) = (skin, canvas, new Painter(canvas));

    public static Sprite Paint(Skin skin, string name) => Ground.Draw(name, skin.Water, Width, 0, canvas => new Woods(skin, canvas).PaintAll());

    private void PaintAll()
    {
        using (Ground.OnGround(_painter))
            PaintLand();
        PaintPlants();
    }

    private void PaintLand()
    {
        foreach (var (grow, light) in new[] { (.36f, .12f), (.26f, .25f), (.15f, .87f) })
            _painter.Fill(Bank(grow), _skin.Water.Mix("#FFFFFF", light));
        _painter.Fill(Bank(.08f), _skin.Sand[1]);
        _painter.Fill(Bank(.03f), _skin.Sand[0]);
        using (_painter.At(.03f, -.16f))
            _painter.Fill(Bank(-.2f), _skin.Tuft.Mix(_skin.WoodsHaze, .4f));
        _painter.Fill(Bank(-.2f), _skin.Grass[0].Mix(_skin.WoodsHaze, .45f));
        using var land = _painter.Inside(Bank(-.2f));
        foreach (var (colour, count, size) in new (Tone, int, float)[]
        {
            (_skin.Grass[1].Mix(_skin.WoodsHaze, .5f), 40, 2.2f), (_skin.Grass[2].Mix(_skin.WoodsHaze, .4f), 26, 1.4f),
        })
        {
            for (var i = 0; i < count; i++)
            {
                var (x, z, radius) = (Width * RandomFraction(), 38 * RandomFraction(), size * (.6f + .6f * RandomFraction()));
                _painter.Oval(x, z, radius, radius * .8f, colour);
                _painter.Oval(x + radius * .8f, z + radius * .3f, radius * .8f, radius * .55f, colour);
            }
        }
    }

    /// <summary>The land between the two rivers, enlarged by the given distance.</summary>
    private static string Bank(float grow)
    {
        var edge = new List<Vector2>();
        for (var z = Near; z <= Far; z += 1.4f)
            edge.Add(new(.75f - grow + .22f * MathF.Sin(z * .9f + 1) + .12f * MathF.Sin(z * 2.3f), z));
        for (var z = Far; z >= Near; z -= 1.4f)
            edge.Add(new(Width - .75f + grow + .22f * MathF.Sin(z + 4) + .12f * MathF.Sin(z * 2.5f + 2), z));
        return Ground.Curve(edge, closed: true);
    }

    /// <summary>Paints trees in loose rows. They get denser away from the water and form groves of mostly one kind, with clearings.</summary>
    private void PaintPlants()
    {
        var grown = new List<(Vector2 At, Sprite Plant, Sprite Shadow)>();
        for (var row = -1.5f; row < 40; row += 1.15f)
        {
            for (var x = 1.5f + RandomFraction() * .6f; x < Width - 1.4f; x += .8f + .5f * RandomFraction())
            {
                var z = row + .5f * RandomFraction();
                var shore = MathF.Min(x, Width - x) - 1.2f;
                var glade = MathF.Sin(x * .9f + 1.3f * MathF.Sin(z * .23f)) + MathF.Sin(z * .42f + x * .35f) > .95f;
                if (!glade && RandomFraction() <= shore * .55f)
                    Grow(IsFir(x, z) ? 0 : 1, _random.Next(3));
                else if (RandomFraction() < .1f)
                    Grow(RandomFraction() < .6f ? 2 : 3, 0);

                void Grow(int kind, int size)
                {
                    var (plant, shadow) = Draw(kind, size);
                    grown.Add((new Vector2(x, z), plant, shadow));
                }
            }
        }

        foreach (var (at, _, shadow) in grown)
            Ground.DrawAt(_canvas, shadow, at);
        // Tints the trees so that the battlefield stays the brightest area.
        using var calm = new SKPaint { ColorFilter = SKColorFilter.CreateBlendMode(_skin.WoodsHaze.ToColor(.5f), SKBlendMode.SrcATop) };
        foreach (var (at, plant, _) in grown.OrderByDescending(static g => g.At.Y))
            Ground.DrawAt(_canvas, plant, at, calm);
    }

    private bool IsFir(float x, float z) => MathF.Sin(x * .55f + 2 + MathF.Sin(z * .3f)) + MathF.Sin(z * .27f - x * .2f) > (RandomFraction() < .12f ? -9 : .2f);

    private (Sprite Plant, Sprite Shadow) Draw(int kind, int size)
    {
        if (_drawn.TryGetValue((kind, size), out var known))
            return known;
        var scale = .92f + .16f * size;
        Func<Model> build = kind switch
        {
            0 => () => Nature.BuildFir(scale),
            1 => () => Nature.BuildTree(130 * size, scale, false),
            2 => () => Nature.BuildBush(7, 1),
            _ => () => Nature.BuildRock(2, 1),
        };
        return _drawn[(kind, size)] = (new Drawing(build(), Pen.Building(BattleModel.Unit)).Paint("plant", Side.Home, _skin.MaterialOverrides), Shadow.Cast("shadow", build(), BattleModel.Unit));
    }

    private float RandomFraction() => _random.NextSingle();
}
