using System.Numerics;
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>Small things that a battle throws up or leaves behind.</summary>
public static class Props
{
    /// <summary>The helmet of a fallen soldier, tipped over on the ground.</summary>
    public static Model BuildHelmet()
    {
        var model = new Model();
        var head = new Frame(new Vector3(0, .20f, 0), Turn.Towards(300) * Turn.Z(28));
        model.Add(head, Eye).Ellipsoid(new(0, 0, -.02f), new(.235f, .20f, .22f));
        model.AddHelmet(head, Steel, Gold);
        model.AddCrest(head);
        return model;
    }

    /// <param name="phase">Part of half a turn, after which it looks the same again.</param>
    public static Model BuildCoin(float phase)
    {
        var model = new Model();
        // Upright before the viewer, so that it turns from its face to its edge.
        var coin = Frame.World.At(default, Turn.X(35) * Turn.Y(phase * 180));
        model.Add(coin, Coin).Drum(default, .17f, .17f, .035f, .02f, Turn.X(90));
        foreach (var side in (float[])[1, -1])
            model.Add(coin, Ember).Plate(new(0, 0, .035f * side), Outline.Star(5, .10f, .048f), .016f, .008f);
        return model;
    }
}
