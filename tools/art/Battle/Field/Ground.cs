/*
 * Paints the ground of one map into a sprite, from the water up to the plants. The static Paint
 * method has Draw create the image, and the private one then runs the steps in order, since later
 * steps cover earlier ones. The sea, meadow, roads, river and ponds are drawn in world units
 * inside OnGround, while details, flowers and plants are drawn in pixels through ToPixels. Ponds
 * and flower beds are remembered so that later steps keep away from them. All steps draw from one
 * random generator with a fixed seed, so an added or removed random call changes everything placed
 * after it.
 */
using System.Numerics;
using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Battle.Field;

/// <summary>Paints the ground of a map: an island of meadows with roads and water, and plants where no troops walk.</summary>
public sealed class Ground
{
    /// <summary>The area that the image shows, in world units: half its width, and its near and far ends.</summary>
    private const float HalfWidth = 8, Near = -1.6f, Far = 39.6f;

    /// <summary>
    /// Where the coast lies before its bays are added: the distance of both sides from the middle,
    /// and the far end.
    /// </summary>
    private const float Shore = 5.62f, FarShore = 35.3f;

    private static readonly Tone White = "#FFFFFF";

    private readonly Map _map;
    private readonly Skin _skin;
    private readonly SKCanvas _canvas;
    private readonly Painter _painter;
    private readonly Random _random = new(11);
    private readonly List<Vector2> _beds = [];
    private readonly List<(Vector2 Middle, float Size)> _ponds = [];

    /// <summary>
    /// The painter wraps the same canvas, so its scopes also move and stretch what is drawn on the
    /// canvas directly. PaintRoads relies on this for the wheel ruts.
    /// </summary>
    private Ground(Map map, SKCanvas canvas)
    {
        _map = map;
        _skin = map.Skin;
        _canvas = canvas;
        _painter = new Painter(canvas);
    }

    private Tone RippleColour => Lighten(_skin.Water, .12f);

    private Tone DeepWater => _skin.Water.Mix("#16507A", .38f);

    /// <summary>
    /// The image is 16 units wide with the origin in the middle.
    /// </summary>
    public static Sprite Paint(Map map) => Draw($"ground_{map.Name}", map.Skin.Water, 2 * HalfWidth, HalfWidth, canvas => new Ground(map, canvas).Paint());

    /// <summary>Creates an image of plain water with the same height as the images of maps, and draws land on it.</summary>
    /// <param name="width">Width in world units.</param>
    /// <param name="left">How much of the width is to the left of the origin.</param>
    internal static Sprite Draw(string name, Tone water, float width, float left, Action<SKCanvas> draw)
    {
        // The origin's distance from the top is rounded up to a whole pixel. Near is negative, so
        // subtracting it below adds the strip in front of the origin to the height.
        var origin = new SKPoint(left * BattleModel.Unit, MathF.Ceiling(Far * View.Depth * BattleModel.Unit));
        return Sprite.Draw(name, (int)(width * BattleModel.Unit), (int)(origin.Y - Near * View.Depth * BattleModel.Unit), canvas =>
        {
            // Clearing fills the whole image with water. After the move, the action draws relative
            // to the map's origin, with negative y further up the image.
            canvas.Clear(water.ToColor());
            canvas.Translate(origin);
            draw(canvas);
        }, origin);
    }

    private void Paint()
    {
        // Ponds are chosen before anything is painted, because details, flower beds and plants ask
        // IsDry about them. A map with a river gets none.
        if (!_skin.River)
            PlacePonds();
        using (OnGround(_painter))
        {
            PaintSea();
            // Clips to the outline of the grass. Roads, meadow patches and the river run past it
            // and would otherwise cover the beach.
            using (_painter.Inside(Coast(-.13f)))
            {
                PaintMeadow();
                PaintRoads();
                if (_skin.River)
                    PaintRiver();
                foreach (var (middle, size) in _ponds)
                    PaintPond(middle, size);
            }
        }

        // From here on the canvas is back in pixels. The fords follow the river and roads because
        // their stones lie on top of both.
        if (_skin.River)
            PaintFords();
        PaintDetails();
        PaintFlowerBeds();
        PaintPlants();
    }

    /// <summary>
    /// Lets the painter draw in world units on the ground until the result is disposed. X points to the right, y away
    /// from the viewer.
    /// </summary>
    internal static Painter.Scope OnGround(Painter painter) => painter.Stretched(0, 0, BattleModel.Unit, -BattleModel.Unit * View.Depth);

    /// <summary>
    /// The same conversion as OnGround, for single points. Both must change together, or plants and
    /// stones would no longer match the roads and water.
    /// </summary>
    private static (float X, float Y) ToPixels(Vector2 ground) => (ground.X * BattleModel.Unit, -ground.Y * BattleModel.Unit * View.Depth);

    /// <summary>
    /// A point on the island: x from -5.1 to 5.1 and y from 0 to 34.6. It takes two random numbers.
    /// </summary>
    private Vector2 RandomPoint() => new(-5.1f + 10.2f * _random.NextSingle(), 34.6f * _random.NextSingle());

    private void PaintSea()
    {
        for (var i = 0; i < 46; i++)
        {
            // The left and right edges stay plain so that the forest beside the map can join there.
            var (x, z) = (-6.5f + 13 * _random.NextSingle(), 1 + 36 * _random.NextSingle());
            _painter.Oval(x, z, .5f + _random.NextSingle() * .8f, .18f + _random.NextSingle() * .2f, RippleColour);
        }

        // The bands go from the widest to the narrowest, and each covers the inside of the one
        // before. What stays visible is the difference: growing by .46 and then by .36 leaves a
        // strip about .10 wide.
        _painter.Fill(Coast(.46f), RippleColour);
        _painter.Fill(Coast(.36f), Lighten(_skin.Water, .25f));
        _painter.Fill(Coast(.23f), Lighten(_skin.Water, .87f));
        _painter.Fill(Coast(.15f), _skin.Sand[1]);
        _painter.Fill(Coast(.10f), _skin.Sand[0]);
        // A darker copy of the grass, moved .16 towards the viewer, shows below the grass as the
        // edge of the land.
        using (_painter.At(.03f, -.16f))
            _painter.Fill(Coast(-.13f), _skin.Tuft);
        _painter.Fill(Coast(-.13f), _skin.Grass[0]);
        _painter.Line(Coast(-.16f), _skin.Rim, .07f);
        PaintWaves();
    }

    private void PaintWaves()
    {
        // Waves stay in the strips beside the island. The widest band of the coast reaches at most
        // 5.62 + .46 + .20 + .12 = 6.4 to either side, and the wave lines lie beyond that.
        foreach (var left in (float[])[-7.7f, 6.5f])
        {
            // The step is drawn anew each time, so waves are between 1.5 and 2.4 apart.
            for (var z = .5f; z < 38; z += 1.5f + .9f * _random.NextSingle())
            {
                var (x, width) = (left + .7f * _random.NextSingle(), .2f + .1f * _random.NextSingle());
                _painter.Oval(x + width, z - .25f, width * 1.2f, .14f, _skin.Water.Mix(DeepWater, .25f));
                _painter.Line($"M{x} {z}Q{x + width / 2} {z + .17f} {x + width} {z}Q{x + width * 1.5f} {z - .14f} {x + width * 2} {z}", Lighten(_skin.Water, .5f), .05f, .75f);
            }
        }
    }

    /// <summary>The coast of the island, with gentle bays, moved outwards by the given distance.</summary>
    private static string Coast(float grow)
    {
        // The points go up the right side, along the far end to the left and down the left side,
        // so that the closed curve does not cross itself. The bays depend on the position only and
        // not on the distance, which keeps the bands parallel. The near end lies at -5.8, outside
        // the image, so the land runs off its lower edge.
        var edge = new List<Vector2>();
        for (var z = -5.8f; z < 34.7f; z += 1.4f)
            edge.Add(new(Shore + grow + .20f * MathF.Sin(z * 1.1f) + .12f * MathF.Sin(z * 2.7f + 1), z));
        for (var x = 5f; x >= -5; x -= 1.25f)
            edge.Add(new(x, FarShore + grow * 1.3f + .25f * MathF.Sin(x * 1.7f)));
        for (var z = 34.6f; z >= -5.8f; z -= 1.4f)
            edge.Add(new(-Shore - grow - .20f * MathF.Sin(z * 1.2f + 2) - .12f * MathF.Sin(z * 2.3f), z));
        return Curve(edge, closed: true);
    }

    /// <summary>A smooth curve that passes near the given points.</summary>
    internal static string Curve(IReadOnlyList<Vector2> points, bool closed = false)
    {
        // The points serve as control points, and the curve passes through the middles between
        // them, where neighbouring pieces meet without a corner. A closed curve starts in the
        // middle between the last point and the first. An open one starts and ends exactly at its
        // end points and needs at least three points, because with two the loop adds nothing.
        var last = closed ? points.Count : points.Count - 1;
        var start = closed ? (points[^1] + points[0]) / 2 : points[0];
        var path = $"M{start.X} {start.Y}";
        for (var i = closed ? 0 : 1; i < last; i++)
        {
            var next = points[(i + 1) % points.Count];
            // With four open points, the first piece ends between the second and third, and the
            // next one at the fourth.
            var end = closed || i + 1 < last ? (points[i] + next) / 2 : next;
            path += $"Q{points[i].X} {points[i].Y} {end.X} {end.Y}";
        }

        return closed ? path + "Z" : path;
    }

    private void PaintMeadow()
    {
        using var soft = new SKPaint { ImageFilter = SKImageFilter.CreateBlur(.07f, .07f) };
        foreach (var (colour, count, size) in new (Tone, int, float)[] { (_skin.Grass[1], 28, 1.7f), (_skin.Grass[2], 24, 1.2f) })
        {
            // Each colour gets its own layer, which is blurred as a whole when it is restored.
            // Overlapping patches thus melt into one shape with a soft edge.
            _canvas.SaveLayer(soft);
            for (var i = 0; i < count; i++)
            {
                // For the first colour the radius lies between 1.02 and 2.04. Two smaller ovals at
                // the sides make the patch irregular.
                var (at, radius) = (RandomPoint(), size * (.6f + .6f * _random.NextSingle()));
                _painter.Oval(at.X, at.Y, radius, radius * .8f, colour);
                _painter.Oval(at.X + radius * .9f, at.Y + radius * .2f, radius * .8f, radius * .55f, colour);
                _painter.Oval(at.X - radius * .8f, at.Y - radius * .25f, radius * .7f, radius * .55f, colour);
            }

            _canvas.Restore();
        }
    }

    private void PaintRoads()
    {
        // Layers from wide to narrow, with a shift that is negative towards the viewer. All roads
        // get one layer before the next begins, so that they join at crossings instead of cutting
        // across each other.
        foreach (var (width, colour, lower) in new (float, Tone, float)[]
        {
            (1.14f, _skin.Grass[1].Mix(_skin.Tuft, .5f), -.06f), (1.02f, _skin.Road[2], -.07f), (.92f, _skin.Road[1], -.03f), (.80f, _skin.Road[0], .03f),
        })
        {
            using var at = _painter.At(0, lower);
            foreach (var road in _map.Roads)
                _painter.Line(RoadLine(road, 0), colour, width);
        }

        if (_skin.Cobbles)
        {
            PaintCobbles();
            return;
        }

        // Two dashed wheel ruts.
        using var dashes = SKPathEffect.CreateDash([.55f, .42f], .1f);
        // The width and the dashes are in world units, since the canvas is still stretched by
        // OnGround.
        using var paint = new SKPaint
        {
            IsAntialias = true,
            IsStroke = true,
            StrokeWidth = .075f,
            StrokeCap = SKStrokeCap.Round,
            PathEffect = dashes,
            Color = _skin.Road[0].Mix(_skin.Road[1], .7f).ToColor(),
        };
        foreach (var road in _map.Roads)
        {
            foreach (var side in (float[])[-.19f, .19f])
            {
                using var rut = SKPath.ParseSvgPathData(RoadLine(road, side));
                _canvas.DrawPath(rut, paint);
            }
        }
    }

    /// <summary>Paves all roads with rows of flat stones.</summary>
    private void PaintCobbles()
    {
        foreach (var road in _map.Roads)
        {
            // The two ends of a road must differ, because a direction of length zero cannot be
            // normalised.
            var (along, length) = (Vector2.Normalize(road.To - road.From), Vector2.Distance(road.From, road.To));
            var left = new Vector2(-along.Y, along.X);
            // A row about every .24 units: a road of length 10 gets 41 rows.
            var rows = (int)(length / .24f);
            for (var row = 0; row < rows; row++)
            {
                // Four stones per row, .095 and .285 to either side of the middle. Odd and even
                // rows are shifted against each other by .07, so the joints do not line up.
                for (var column = -1.5f; column <= 1.5f; column++)
                {
                    var at = Map.AlongRoad(road, (row + .5f) / rows) + left * (column * .19f + (row % 2 - .5f) * .07f);
                    var size = .078f + .016f * _random.NextSingle();
                    _painter.Oval(at.X, at.Y - .025f, size, size * 1.15f, _skin.Road[1]);
                    _painter.Oval(at.X, at.Y + .015f, size * .86f, size, Lighten(_skin.Road[0], _random.Next(4) * .18f));
                }
            }
        }
    }

    private string RoadLine((Vector2 From, Vector2 To) road, float aside)
    {
        // The shift is at a right angle to the straight line between the ends, so it is the same
        // for all 13 points even where the road bends. A positive value lies to the left when
        // looking along the road.
        var along = road.To - road.From;
        var left = Vector2.Normalize(new Vector2(-along.Y, along.X)) * aside;
        return Curve([.. Enumerable.Range(0, 13).Select(i => Map.AlongRoad(road, i / 12f) + left)]);
    }

    private void PaintPond(Vector2 middle, float size)
    {
        using var at = _painter.At(middle.X, middle.Y);
        var water = _skin.Frozen ? Lighten(_skin.Water, .55f) : _skin.Water;
        // Each ring has its growth, its shift and its colour, from the grass edge through sand and
        // deep water to the light middle. The order matters because each ring covers most of the
        // one before.
        foreach (var (grow, lower, colour) in new (float, float, Tone)[]
        {
            (.15f, -.08f, _skin.Tuft), (.10f, 0, _skin.Sand[1]), (.04f, .02f, _skin.Sand[0]), (-.03f, 0, DeepWater),
            (-.06f, -.12f, water), (-.22f, -.2f, Lighten(water, .14f)),
        })
        {
            _painter.Fill(Curve([.. Enumerable.Range(0, 12).Select(i => Bank(i, size + grow) + new Vector2(0, lower))], closed: true), colour);
        }

        // Streaks of light, scaled with the pond. They are slanted like scratches on ice if the
        // water is frozen, and level otherwise.
        foreach (var (x, z, length) in new[] { (-.45f, .1f, .3f), (.2f, -.25f, .4f), (-.1f, -.05f, .18f) })
            _painter.Line($"M{x * size} {z * size}{(_skin.Frozen ? $"l{length * .7f} {length * .8f}" : $"h{length}")}", Lighten(water, .75f), .04f, .8f);

        static Vector2 Bank(int i, float size)
        {
            // Twelve points on an oval that is wider than deep, with a radius that varies by up to
            // a tenth. The variation depends on the point's number only, so all rings have the
            // same shape and nest.
            var (sine, cosine) = MathF.SinCos(i * MathF.Tau / 12);
            return new Vector2(cosine * 1.12f, sine * .95f) * (size * (1 + .10f * MathF.Sin(i * 2.1f)));
        }
    }

    /// <summary>Finds room for up to four ponds, far from each other.</summary>
    private void PlacePonds()
    {
        // Tries random places and keeps those that fit, so a crowded map can end up with fewer
        // than four ponds.
        for (var i = 0; i < 6000 && _ponds.Count < 4; i++)
        {
            // The size lies between .7 and 1.05. Larger ponds need more clearance and must stay
            // further from the sides: one of size 1 has its middle within 3.6 of the map's middle.
            var (at, size) = (RandomPoint(), .7f + .35f * _random.NextSingle());
            if (_map.Clearance(at) > size + .12f && MathF.Abs(at.X) < 4.6f - size && at.Y > 1.5f && at.Y < 33
                && _ponds.All(p => Vector2.Distance(p.Middle, at) > 6))
                _ponds.Add((at, size));
        }
    }

    private static Tone Lighten(Tone tone, float share) => tone.Mix(White, share);

    /// <summary>
    /// The middle of the river at a given x, between 16.9 and 17.6. Painting, fords and IsDry all
    /// use it, so the river can be moved here alone.
    /// </summary>
    private static Vector2 RiverAt(float x) => new(x, 17.25f + .35f * MathF.Sin(x * .9f + .6f));

    private void PaintRiver()
    {
        // The course runs from -7 to 7, past both coasts, and the clip in Paint cuts off its ends.
        var course = Curve([.. Enumerable.Range(0, 15).Select(i => RiverAt(-7 + i))]);
        foreach (var (width, colour, lower) in new (float, Tone, float)[]
        {
            (2.75f, _skin.Tuft, -.10f), (2.65f, _skin.Sand[1], 0), (2.5f, _skin.Sand[0], .03f),
            (2.22f, DeepWater, .06f), (2.1f, _skin.Water, -.04f), (1.3f, RippleColour, -.1f),
        })
        {
            using var at = _painter.At(0, lower);
            _painter.Line(course, colour, width);
        }

        for (var i = 0; i < 34; i++)
        {
            // At most .8 from the middle, so the streaks stay on the water, which reaches 1.05 to
            // either side.
            var at = RiverAt(-5.4f + 10.8f * _random.NextSingle()) + new Vector2(0, -.8f + 1.6f * _random.NextSingle());
            _painter.Line($"M{at.X} {at.Y}h{.2f + .3f * _random.NextSingle()}", Lighten(_skin.Water, .75f), .045f, .7f);
        }
    }

    /// <summary>Paints a ford of flat stones wherever a road crosses the river.</summary>
    private void PaintFords()
    {
        foreach (var road in _map.Roads)
        {
            // Skips roads that stay on one side of the river or end at an island in it.
            if (road.From.Y > RiverAt(road.From.X).Y - 1.4f || road.To.Y < RiverAt(road.To.X).Y + 1.4f)
                continue;
            // Takes the nearest of 33 points along the road and then moves it onto the middle of
            // the river, so the ford is centred even if no point hits it exactly.
            var crossing = Enumerable.Range(0, 33).Select(i => Map.AlongRoad(road, i / 32f)).MinBy(static at => MathF.Abs(at.Y - RiverAt(at.X).Y));
            crossing = RiverAt(crossing.X);
            using (OnGround(_painter))
            {
                var course = Curve([.. Enumerable.Range(0, 7).Select(i => RiverAt(crossing.X - .75f + i * .25f))]);
                _painter.Line(course, Lighten(_skin.Water, .22f), 2.1f);
                _painter.Line(course, Lighten(_skin.Water, .4f), 1.9f);
            }

            // Rows go from far to near, so that nearer stones overlap those behind. They reach .88
            // to either side of the river's middle.
            for (var row = 4; row >= 0; row--)
            {
                for (var column = -2; column <= 2; column++)
                {
                    var jitter = new Vector2(-.07f + .14f * _random.NextSingle(), -.05f + .1f * _random.NextSingle());
                    // The stones are drawn in pixels, where a larger y is lower in the image. The
                    // dark ovals below therefore show under the stone as its shadow and its side.
                    var (x, y) = ToPixels(RiverAt(crossing.X + column * .5f + row % 2 * .22f - .1f) + new Vector2(0, (row - 2) * .44f) + jitter);
                    var size = BattleModel.Unit * (.17f + .05f * _random.NextSingle());
                    _painter.Oval(x, y + 4, size + 3, size * .6f + 2, DeepWater, .7f);
                    _painter.Oval(x, y + 3, size + 1.5f, size * .6f + 1.5f, "#6E6860");
                    _painter.Oval(x, y, size, size * .58f, "#B9B2A6");
                    _painter.Oval(x - size * .2f, y - size * .15f, size * .6f, size * .28f, "#DAD3C6");
                }
            }
        }
    }

    /// <summary>Paints tufts and flowers on the grass, and pebbles on the roads.</summary>
    private void PaintDetails()
    {
        for (var i = 0; i < 420; i++)
        {
            var at = RandomPoint();
            // Skipped tries are not repeated, so fewer than 420 details appear.
            if (_map.DistanceToTerrain(at) < 2.1f || !IsDry(at, .2f))
                continue;
            var (x, y) = ToPixels(at);
            var road = _map.DistanceToRoad(at);
            // The number of the try picks the detail. Number 21 becomes a pebble on a road, but a
            // flower with the fourth petal colour on grass. Between .34 and .66 from a road
            // nothing is drawn, which keeps its edges clear.
            if (road < .34f && i % 3 == 0)
            {
                _painter.Oval(x, y + 1.3f, 4.2f, 3, _skin.Road[1].Mix(_skin.Road[2], .5f));
                _painter.Oval(x, y, 4, 2.7f, Lighten(_skin.Road[0], .5f));
            }
            else if (road > .66f && i % 7 == 0)
            {
                AddFlower(x, y, _skin.Petals[i / 7 % 4]);
            }
            else if (road > .66f)
            {
                _painter.Line($"M{x - 5} {y - 7}L{x} {y}V{y - 10}M{x} {y}L{x + 5} {y - 7}", i % 2 == 0 ? _skin.Tuft : _skin.Tuft.Mix(_skin.Grass[0], .3f), 3);
            }
        }
    }

    /// <summary>Paints flower beds on lighter grass, far from each other.</summary>
    private void PaintFlowerBeds()
    {
        const float Wide = 1.05f, Deep = .85f;
        for (var i = 0; i < 4000 && _beds.Count < 6; i++)
        {
            var at = RandomPoint();
            // A bed needs more room than a single flower, so it stays further from roads and
            // water. As with ponds, there may be fewer than the maximum.
            if (_map.Clearance(at) > .35f && _map.DistanceToRoad(at) > 1.8f && IsDry(at, 1.3f) && MathF.Abs(at.X) < 4.4f
                && _beds.All(b => Vector2.Distance(b, at) > 4))
                _beds.Add(at);
        }

        foreach (var (x, y) in _beds.Select(ToPixels))
        {
            _painter.Oval(x, y, Wide * BattleModel.Unit, Deep * BattleModel.Unit * View.Depth, _skin.Rim.Mix(_skin.Grass[2], .6f));
            _painter.Oval(x + 40, y + 16, Wide * BattleModel.Unit * .7f, Deep * BattleModel.Unit * View.Depth * .7f, _skin.Rim.Mix(_skin.Grass[2], .6f));
            // The square root spreads the flowers evenly over the circle. Without it, half of them
            // would crowd into the inner quarter of the area. Sorting by y draws the farther ones
            // first.
            var flowers = Enumerable.Range(0, 22).Select(_ => Polar(0, 0, MathF.Sqrt(_random.NextSingle()), _random.Next(360))).OrderBy(f => f.Y).ToList();
            for (var i = 0; i < flowers.Count; i++)
                AddFlower(x + 10 + flowers[i].X * Wide * BattleModel.Unit * .95f, y + 8 + flowers[i].Y * Deep * BattleModel.Unit * View.Depth * .9f, _skin.Petals[i % 4]);
        }
    }

    /// <summary>
    /// Measures from the edge of the water rather than its middle. For a distance of .2, a point
    /// must be more than 1.55 from the river's middle, or more than 1.2 from the middle of a pond
    /// of size 1.
    /// </summary>
    private bool IsDry(Vector2 at, float distance) =>
        _ponds.All(p => Vector2.Distance(p.Middle, at) - p.Size > distance) && !(_skin.River && MathF.Abs(at.Y - RiverAt(at.X).Y) < 1.35f + distance);

    /// <summary>
    /// Takes pixels, so it must not be called inside OnGround. The skin's flower is drawn at the
    /// origin, which the scope moves to the given place.
    /// </summary>
    private void AddFlower(float x, float y, Tone petal)
    {
        using (_painter.At(x, y))
            _skin.Bloom(_painter, petal, _skin.Tuft);
    }

    /// <summary>Paints trees, bushes and rocks where they do not hide places that troops can reach.</summary>
    private void PaintPlants()
    {
        // Tall plants come first, so an index below their number means a tall plant. The checks
        // below depend on this order.
        Func<Model>[] kinds = [.. _skin.TallPlants, .. _skin.LowPlants];
        var grown = new List<(Vector2 At, int Kind)>();
        for (var i = 0; i < 6000 && grown.Count < 60; i++)
        {
            var (at, kind) = (RandomPoint(), _random.Next(kinds.Length));
            var height = kind < _skin.TallPlants.Length ? 1.7f : .4f;
            // A plant hides the ground behind it, so five points up to its height must be clear as
            // well: for a tall one at 0, .425, .85, 1.275 and 1.7. The gap to other plants depends
            // on the new plant's kind only.
            if (IsDry(at, .45f)
                && _beds.All(b => Vector2.Distance(b, at) > 1.35f)
                && Behind(height).All(z => _map.Clearance(at + new Vector2(0, z)) > .38f)
                && grown.All(g => Vector2.Distance(g.At, at) > (kind < _skin.TallPlants.Length ? .95f : .7f)))
            {
                grown.Add((at, kind));
            }
        }

        // Each kind that has grown is rendered once, and its sprite and shadow are reused for all
        // plants of that kind.
        var drawn = grown.Select(g => g.Kind).Distinct().ToDictionary(k => k, k => (
            Sprite: new Drawing(kinds[k](), Pen.Building(BattleModel.Unit)).Paint("plant", Side.Home, _skin.MaterialOverrides),
            Shadow: Shadow.Cast("shadow", kinds[k](), BattleModel.Unit)));
        // All shadows come before the plants, so that none falls across a neighbour's sprite. The
        // plants then follow from far to near, so that nearer ones overlap those behind.
        foreach (var (at, kind) in grown)
            DrawAt(_canvas, drawn[kind].Shadow, at);
        foreach (var (at, kind) in grown.OrderByDescending(g => g.At.Y))
            DrawAt(_canvas, drawn[kind].Sprite, at);

        static IEnumerable<float> Behind(float height) => Enumerable.Range(0, 5).Select(i => height * i / 4);
    }

    /// <summary>
    /// Places the sprite's origin on the given ground point. The canvas must be in pixels with the
    /// map's origin at zero, as Draw sets it up. The point is rounded to whole pixels so that the
    /// sprite is not shifted by a fraction.
    /// </summary>
    internal static void DrawAt(SKCanvas canvas, Sprite sprite, Vector2 at, SKPaint? paint = null)
    {
        var (x, y) = ToPixels(at);
        using var image = SKImage.FromBitmap(sprite.Pixels);
        canvas.DrawImage(image, MathF.Round(x) - sprite.Origin.X, MathF.Round(y) - sprite.Origin.Y, SKSamplingOptions.Default, paint);
    }
}
