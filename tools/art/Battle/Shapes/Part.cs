using System.Numerics;
using Taloran.Art.Battle.Rendering;

namespace Taloran.Art.Battle.Shapes;

/// <summary>Shapes that belong together. There are no lines between them, except where one is clearly in front of another.</summary>
public sealed class Part(Frame frame, Material material)
{
    private readonly List<Shape> _shapes = [];
    private Material _material = material;

    public IReadOnlyList<Shape> Shapes => _shapes;

    /// <summary>Sets the material for all shapes that are added afterwards.</summary>
    public Part In(Material material)
    {
        _material = material;
        return this;
    }

    public Part Ball(Vector3 at, float radius) => Ellipsoid(at, new Vector3(radius));

    public Part Ellipsoid(Vector3 at, Vector3 radii, Quaternion? turn = null) =>
        Add(new Ellipsoid(frame.At(at, turn), radii) { Material = _material, Part = this });

    public Part Limb(Vector3 from, Vector3 to, float start, float end)
    {
        var length = Vector3.Distance(from, to);
        // If the limb is so short that the ball at its thick end hides the thin end, adds only that ball.
        if (MathF.Abs(start - end) >= length * .98f)
            return start > end ? Ball(from, start) : Ball(to, end);
        return Add(new RoundCone(frame.At(from, Turn.Upright(to - from)), length, start, end) { Material = _material, Part = this });
    }

    /// <summary>Adds limbs from point to point. Their thickness changes evenly from start to end.</summary>
    public Part Rope(float start, float end, params ReadOnlySpan<Vector3> points)
    {
        for (var i = 0; i + 1 < points.Length; i++)
            Limb(points[i], points[i + 1], float.Lerp(start, end, i / (points.Length - 1f)), float.Lerp(start, end, (i + 1) / (points.Length - 1f)));
        return this;
    }

    public Part Box(Vector3 at, Vector3 half, float round, Quaternion? turn = null) => Taper(at, half, 1, 1, round, turn);

    /// <param name="across">Width of the top, as a fraction of the bottom's.</param>
    /// <param name="along">Depth of the top, as a fraction of the bottom's.</param>
    public Part Taper(Vector3 at, Vector3 half, float across, float along, float round, Quaternion? turn = null) =>
        Add(new Box(frame.At(at, turn), half, round, new Vector2(across, along)) { Material = _material, Part = this });

    public Part Drum(Vector3 at, float bottom, float top, float halfHeight, float round, Quaternion? turn = null) =>
        Add(new Drum(frame.At(at, turn), bottom, top, halfHeight, round) { Material = _material, Part = this });

    public Part Ring(Vector3 at, float radius, float thickness, Quaternion? turn = null) =>
        Add(new Ring(frame.At(at, turn), radius, thickness) { Material = _material, Part = this });

    public Part Plate(Vector3 at, Vector2[] outline, float half, float round, Quaternion? turn = null, float bulge = 0) =>
        Add(new Plate(frame.At(at, turn), outline, half, round, bulge) { Material = _material, Part = this });

    public Part Cloth(Vector3 at, Vector3 half, float wave, float waves, float phase) =>
        Add(new Cloth(frame.At(at), half, wave, waves, phase) { Material = _material, Part = this });

    /// <summary>Merges all shapes that the action adds into one smooth shape.</summary>
    public Part Blend(float softness, Action<Part> build) =>
        Add(new Blend(BuildShapes(frame, build), softness) { Material = _material, Part = this });

    /// <summary>Cuts holes into all shapes that were added to this part so far. The action adds the shapes of the holes.</summary>
    public Part Subtract(Action<Part> build) => Subtract(frame, build);

    /// <inheritdoc cref="Subtract(Action{Part})"/>
    public Part Subtract(Frame place, Action<Part> build)
    {
        var removed = BuildShapes(place, build);
        for (var i = 0; i < _shapes.Count; i++)
        {
            var whole = _shapes[i];
            var near = removed.Where(b => Vector3.Distance(b.Center, whole.Center) < b.BoundingRadius + whole.BoundingRadius).ToArray();
            if (near.Length > 0)
                _shapes[i] = new Difference(whole, near) { Material = whole.Material, Part = this };
        }

        return this;
    }

    private Shape[] BuildShapes(Frame place, Action<Part> build)
    {
        var part = new Part(place, _material);
        build(part);
        return [.. part._shapes];
    }

    private Part Add(Shape shape)
    {
        _shapes.Add(shape);
        return this;
    }
}
