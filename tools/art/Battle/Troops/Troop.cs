using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

/// <summary>A troop that is trained in a barracks. Also defines how its barracks differs from others.</summary>
public abstract class Troop : Actor
{
    /// <summary>The material of the barracks' walls.</summary>
    public virtual Rendering.Material Walls => Wall;

    /// <summary>Adds the emblem on the round sign above the barracks' door. It should be about 0.3 units wide.</summary>
    public abstract void BuildSign(Model model, Frame sign);

    /// <summary>Adds the objects beside the barracks' door.</summary>
    public virtual void BuildYard(Model model, Frame yard)
    {
        model.Add(yard, Wood).Drum(new(.42f, .13f, .53f), .10f, .10f, .13f, .03f);
        model.Add(yard, Iron).Ring(new(.42f, .18f, .53f), .10f, .016f);
        model.Add(yard, Steel).Limb(new(.42f, .24f, .53f), new(.47f, .50f, .50f), .024f, .02f).Limb(new(.40f, .24f, .53f), new(.35f, .46f, .52f), .024f, .02f);
    }
}
