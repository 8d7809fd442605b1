using System.Numerics;

namespace Taloran.Art.Battle.Rendering;

/// <summary>The battle's camera: an orthographic projection that looks down on the battlefield.</summary>
public static class View
{
    private const float Tilt = 35 * MathF.PI / 180;

    /// <summary>How high one unit of depth on the ground appears in the image.</summary>
    public static readonly float Depth = MathF.Sin(Tilt);

    /// <summary>How high one vertical unit appears in the image.</summary>
    public static readonly float Height = MathF.Cos(Tilt);

    public static readonly Vector3 Right = Vector3.UnitX;
    public static readonly Vector3 Up = new(0, Height, Depth);
    public static readonly Vector3 Forward = new(0, -Depth, Height);

    /// <summary>The direction towards the light that shines on models. Shadows on the ground use <see cref="Sun"/>.</summary>
    public static readonly Vector3 Light = Vector3.Normalize(new Vector3(-.55f, .80f, -.38f));

    /// <summary>The direction towards the light that casts shadows on the ground.</summary>
    public static readonly Vector3 Sun = Vector3.Normalize(new Vector3(-.50f, .84f, .20f));
}
