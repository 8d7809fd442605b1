using System.Numerics;
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>Small objects that appear during a battle.</summary>
public static class Props
{
    /// <summary>The tilted helmet of a fallen soldier.</summary>
    public static Model BuildHelmet()
    {
        var model = new Model();
        var head = new Frame(new Vector3(0, .20f, 0), Turn.Towards(300) * Turn.Z(28));
        model.Add(head, Eye).Ellipsoid(new(0, 0, -.02f), new(.235f, .20f, .22f));
        model.AddHelmet(head, Steel, Gold);
        model.AddCrest(head);
        return model;
    }

    /// <param name="phase">The progress of half a turn, from 0 to 1. After half a turn, the coin looks the same again.</param>
    public static Model BuildCoin(float phase)
    {
        var model = new Model();
        // Tilts the coin towards the viewer so that it shows its face and then its edge as it turns.
        var coin = Frame.World.At(default, Turn.X(35) * Turn.Y(phase * 180));
        model.Add(coin, Coin).Drum(default, .17f, .17f, .035f, .02f, Turn.X(90));
        foreach (var side in (float[])[1, -1])
            model.Add(coin, Ember).Plate(new(0, 0, .035f * side), Outline.Star(5, .10f, .048f), .016f, .008f);
        return model;
    }
}
