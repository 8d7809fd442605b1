/*
 * Renders a model into a sprite by casting several rays per pixel through its shapes. The
 * constructor does the costly part once: it sizes the image from the bounding spheres, traces and
 * lights the samples, then measures how far they lie from the silhouette and from seams between
 * parts. Paint can run repeatedly for other sides or landscapes, because samples keep the shape
 * and lighting weights, not colours. CastRays must finish before MeasureLineDistances, which reads
 * the shapes and depths that it stores.
 */
using System.Numerics;
using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle.Rendering;

/// <summary>The resolution and line widths of a drawing.</summary>
/// <param name="Unit">Pixels per world unit.</param>
/// <param name="Samples">The number of samples across one pixel.</param>
/// <param name="Outline">Width of the line around the model, in pixels.</param>
/// <param name="Inner">Width of the lines between its parts, in pixels.</param>
public readonly record struct Pen(float Unit, int Samples, float Outline, float Inner)
{
    public static Pen Troop(float unit) => new(unit, 4, unit / 25, unit / 48);

    public static Pen Building(float unit) => new(unit, 3, unit / 22, unit / 46);
}

/// <summary>A model as the battle's camera sees it, ready to be coloured for each side.</summary>
public sealed class Drawing
{
    private static readonly Vector3 Ink = new Vector3(0x2B, 0x1D, 0x1A) / 255;
    private static readonly Vector3 Halfway = Vector3.Normalize(View.Light - View.Forward);

    private readonly Pen _pen;
    private readonly int _width, _height, _columns, _rows;
    private readonly Sample[] _samples;
    private readonly float[] _seamDistances, _outlineDistances;

    public Drawing(Model model, Pen pen)
    {
        _pen = pen;
        Shape[] shapes = [.. model.Shapes];
        var margin = pen.Outline + 2;
        // Both coordinates are rounded up to whole pixels. A sphere of radius 1 around the world's
        // origin, at 50 pixels per unit and with a margin of 4, gives an X of 54 and an image
        // width of 108.
        Origin = new SKPoint(
            MathF.Ceiling(margin - shapes.Min(s => s.Center.X - s.BoundingRadius) * pen.Unit),
            MathF.Ceiling(margin + shapes.Max(s => Vector3.Dot(s.Center, View.Up) + s.BoundingRadius) * pen.Unit));
        _width = (int)(Origin.X + MathF.Ceiling(shapes.Max(s => s.Center.X + s.BoundingRadius) * pen.Unit + margin));
        _height = (int)(Origin.Y + MathF.Ceiling(margin - shapes.Min(s => Vector3.Dot(s.Center, View.Up) - s.BoundingRadius) * pen.Unit));
        (_columns, _rows) = (_width * pen.Samples, _height * pen.Samples);
        _samples = new Sample[_columns * _rows];
        (_seamDistances, _outlineDistances) = (new float[_samples.Length], new float[_samples.Length]);
        CastRays(shapes);
        MeasureLineDistances();
    }

    /// <summary>The pixel at the model's origin.</summary>
    public SKPoint Origin { get; }

    /// <param name="overrides">Materials of a landscape that replace some of the model's own, or null.</param>
    public Sprite Paint(string name, Side side, MaterialOverrides? overrides = null)
    {
        var pixels = Sprite.NewBitmap(_width, _height);
        var bytes = pixels.GetPixelSpan();
        for (var y = 0; y < _height; y++)
        {
            for (var x = 0; x < _width; x++)
            {
                var sum = Vector4.Zero;
                for (var row = y * _pen.Samples; row < (y + 1) * _pen.Samples; row++)
                    for (var column = x * _pen.Samples; column < (x + 1) * _pen.Samples; column++)
                        sum += Colour(row * _columns + column, side, overrides);
                // Samples are premultiplied by alpha, so a plain average is right at the edges
                // too. If half of them are opaque and half clear, alpha becomes 127.5 + .5 = 128;
                // the added half makes the cast round to the nearest value.
                var colour = Vector4.Clamp(sum / (_pen.Samples * _pen.Samples), Vector4.Zero, Vector4.One) * 255 + new Vector4(.5f);
                var at = y * pixels.RowBytes + x * 4;
                (bytes[at], bytes[at + 1], bytes[at + 2], bytes[at + 3]) = ((byte)colour.X, (byte)colour.Y, (byte)colour.Z, (byte)colour.W);
            }
        }

        return new Sprite(name, pixels, Origin);
    }

    private Vector4 Colour(int index, Side side, MaterialOverrides? overrides)
    {
        ref var sample = ref _samples[index];
        if (sample.Shape == null)
        {
            var line = LineOpacity(_outlineDistances[index], _pen.Outline * _pen.Samples, .7f);
            return new Vector4(Ink * line, line);
        }

        var material = sample.Shape.Material;
        // Cover applies only to samples marked as covered, and Palette.Team is exempt from it.
        // Otherwise the overrides are consulted, which return the material itself if it has no
        // replacement.
        var paint = overrides == null ? material.On(side)
            : overrides.Cover != null && sample.Covered && material != Palette.Team ? overrides.Cover
            : overrides[material].On(side);
        var colour = Vector3.Lerp(Vector3.Lerp(paint.Shade, paint.Base, sample.Lit), paint.Light, sample.Bright) * sample.Tone;
        colour = Vector3.Lerp(colour, Vector3.One, sample.Glint * paint.Glint);
        colour = Vector3.Lerp(colour, paint.Light, sample.Rim);
        colour = Vector3.Lerp(colour, paint.Base, paint.Glow);
        // Seams are marked along the middle of the line, which spreads to both sides, hence half
        // the width. The outline grows only outwards and uses its full width.
        var seam = LineOpacity(_seamDistances[index], _pen.Inner * _pen.Samples / 2, .6f) * .92f;
        return new Vector4(Vector3.Lerp(colour, Vector3.Lerp(Ink, colour * .35f, .35f), seam), 1);
    }

    /// <summary>
    /// Width and softness are in samples. With a width of 16 and a softness of .7, a line is solid
    /// up to 15.3 samples away, half opaque at 16 and gone at 16.7.
    /// </summary>
    private static float LineOpacity(float squaredDistance, float width, float softness) =>
        1 - Smooth(width - softness, width + softness, MathF.Sqrt(squaredDistance));

    private static float Smooth(float from, float to, float value)
    {
        var x = Math.Clamp((value - from) / (to - from), 0, 1);
        return x * x * (3 - 2 * x);
    }

    private void CastRays(Shape[] shapes)
    {
        var view = new RayCaster(shapes, View.Forward, 10 / _pen.Unit);
        var light = new RayCaster(shapes, View.Light, 10 / _pen.Unit);
        for (var y = 0; y < _height; y++)
        {
            for (var x = 0; x < _width; x++)
            {
                // A pixel's corners are .71 pixels from its centre, so a cone with a radius of .75
                // contains all its sample rays. They can start at the depth that the cone reached
                // and test only its shapes.
                var near = view.TraceCone(Ray((x + .5f) * _pen.Samples, (y + .5f) * _pen.Samples), .75f / _pen.Unit);
                if (near.Shapes.Length == 0)
                    continue;
                for (var row = y * _pen.Samples; row < (y + 1) * _pen.Samples; row++)
                    for (var column = x * _pen.Samples; column < (x + 1) * _pen.Samples; column++)
                        CastRays(column, row, view, near, light);
            }
        }
    }

    private void CastRays(int column, int row, RayCaster view, RayCaster.Cell near, RayCaster light)
    {
        var ray = Ray(column + .5f, row + .5f);
        if (view.Hit(near, ray, .25f / _pen.Unit / _pen.Samples, out var place) is not { } shape)
            return;
        // The lighting of neighbouring samples hardly differs. In each block of 2 x 2, samples on the same shape as the first
        // one reuse its lighting.
        var index = row * _columns + column;
        // For row 5 and column 7, this is the sample at row 4 and column 6. It is traced before
        // the rest of its block even if the block spans several pixels, as with three samples per
        // pixel. For the first sample itself, Shape is still null here, so its lighting is
        // computed.
        var shared = index - row % 2 * _columns - column % 2;
        // The lighting gets the shapes of the whole grid cell, not just the cone's, because it
        // also probes for open space beside the ray.
        _samples[index] = _samples[shared].Shape == shape ? _samples[shared] : ComputeLighting(shape, place, view.At(ray).Shapes, light);
        // A reused sample brings its own depth along, but IsSeam compares the exact depths of
        // neighbours.
        _samples[index].Depth = Vector3.Dot(place, View.Forward);
    }

    private Vector3 Ray(float column, float row) =>
        View.Right * ((column / _pen.Samples - Origin.X) / _pen.Unit) + View.Up * ((Origin.Y - row / _pen.Samples) / _pen.Unit);

    private static Sample ComputeLighting(Shape shape, Vector3 place, Shape[] nearby, RayCaster light)
    {
        var normal = Normal(shape, place);
        var slant = Vector3.Dot(normal, View.Light);
        // Surfaces turned away from the light need no shadow ray. The small step along the normal
        // keeps the ray from being blocked by the surface that it starts on.
        var open = slant > 0 ? light.Openness(place + normal * .015f, 9) : 0;
        // Shadow leaves a quarter of the direct light: a slant of .8 gives .8 in the open and .2
        // when blocked, which still yields a Lit of about .71 but no Bright.
        var lit = slant * (.25f + .75f * open);
        var openSpace = MeasureOpenSpace(nearby, place, normal, .07f) * .5f + MeasureOpenSpace(nearby, place, normal, .18f) * .5f;
        // Rim light: edges at the top and the upper left catch a little more light, as if from the sky behind them.
        var edge = normal.Y > .1f && normal.X < .2f ? Smooth(.7f, .9f, 1 + Vector3.Dot(normal, View.Forward)) : 0;
        return new Sample
        {
            Shape = shape,
            Lit = Smooth(.02f, .30f, lit),
            Bright = Smooth(.62f, .86f, lit) * .62f,
            Tone = (.80f + .20f * openSpace) * (.90f + .10f * Math.Clamp(place.Y / 1.1f, 0, 1)),
            Glint = Smooth(.35f, .6f, MathF.Pow(MathF.Max(0, Vector3.Dot(normal, Halfway)), 40)) * open,
            Rim = edge * .35f,
            // The edge of a cover such as snow is slightly uneven.
            Covered = normal.Y > .59f + .08f * MathF.Sin(place.X * 17 + place.Z * 9) + .06f * MathF.Sin(place.Z * 23 + place.Y * 11) && place.Y > .1f,
        };
    }

    private static Vector3 Normal(Shape shape, Vector3 place)
    {
        const float Step = .004f;
        // These four corners of a tetrahedron add up to zero, so the distance at the place itself
        // cancels out and only the gradient remains, after four evaluations.
        var (a, b, c, d) = (new Vector3(1, -1, -1), new Vector3(-1, -1, 1), new Vector3(-1, 1, -1), Vector3.One);
        return Vector3.Normalize(a * shape.Distance(place + a * Step) + b * shape.Distance(place + b * Step)
            + c * shape.Distance(place + c * Step) + d * shape.Distance(place + d * Step));
    }

    private static float MeasureOpenSpace(Shape[] nearby, Vector3 place, Vector3 normal, float distance) =>
        Math.Clamp(RayCaster.Distance(nearby, place + normal * distance, out _) / distance, 0, 1);

    private void MeasureLineDistances()
    {
        for (var i = 0; i < _samples.Length; i++)
        {
            _outlineDistances[i] = _samples[i].Shape == null ? DistanceTransform.Unmarked : 0;
            // In the last column, i + 1 would be the first sample of the next row, so it is not
            // compared.
            var right = (i + 1) % _columns != 0 && IsSeam(i, i + 1);
            _seamDistances[i] = right || i + _columns < _samples.Length && IsSeam(i, i + _columns) ? 0 : DistanceTransform.Unmarked;
        }

        DistanceTransform.Apply(_outlineDistances, _columns, _rows);
        DistanceTransform.Apply(_seamDistances, _columns, _rows);
    }

    /// <summary>
    /// Borders with the background are left to the outline. Shapes of the same part meet without a
    /// line unless their depths differ by more than .10 world units, and a shape has no seam with
    /// itself.
    /// </summary>
    private bool IsSeam(int a, int b)
    {
        const float Jump = .10f;
        var (one, other) = (_samples[a].Shape, _samples[b].Shape);
        return one != null && other != null && one != other
            && (one.Part != other.Part || MathF.Abs(_samples[a].Depth - _samples[b].Depth) > Jump);
    }

    /// <summary>The result of one ray: the shape that it hit, and how strongly each tone of the paint applies.</summary>
    private struct Sample
    {
        public Shape? Shape;
        public float Depth, Lit, Bright, Tone, Glint, Rim;
        public bool Covered;
    }
}
