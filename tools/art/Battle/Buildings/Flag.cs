using System.Numerics;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>Flags for terrains and buildings. All of them fly to the right.</summary>
public static class Flag
{
    /// <summary>The flag of a terrain, on a stone base.</summary>
    /// <param name="phase">How far the wave has moved through the cloth, from 0 to 1.</param>
    public static Model BuildStanding(float phase)
    {
        var model = new Model();
        model.Add(Frame.World, Stone).Drum(new(0, .05f, 0), .16f, .12f, .06f, .03f);
        Add(model, .05f, 1.05f, .62f, phase);
        return model;
    }

    /// <summary>The flag on top of a building.</summary>
    public static Model BuildPennant(float phase)
    {
        var model = new Model();
        Add(model, -.06f, .54f, .46f, phase);
        return model;
    }

    private static void Add(Model model, float foot, float height, float width, float phase)
    {
        var pole = Frame.World.At(new(0, foot, 0));
        model.Add(pole, DarkWood).Limb(default, new(0, height, 0), .028f, .024f);
        model.Add(pole, Gold).Ball(new(0, height + .02f, 0), .045f);
        model.Add(pole, Team).Cloth(new Vector3(width / 2 + .02f, height - width * .34f, 0), new(width / 2, width * .32f, .018f), .11f * width, 5 / width, .5f - phase * MathF.Tau);
    }
}
