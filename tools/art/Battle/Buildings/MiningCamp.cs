/*
 * Builds the mine model, which grows with its level. Build adds the rock, entrance, cart and first
 * nuggets at any level, then adds the extras of level 2 and of level 3 on top. Nothing is removed
 * on the way up, so a new part must fit with those of the levels below. The helpers work in the
 * camp's frame, except for the cart and the hut, which get frames of their own.
 */
using System.Numerics;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>A rock with a timbered entrance. Higher levels have more gold.</summary>
public static class MiningCamp
{
    /// <summary>
    /// BuildingArt makes sprites for levels 1 to this number. A further level also needs its own
    /// step in Build, or it would look like level 3.
    /// </summary>
    public const int Levels = 3;

    public static Model Build(int level, float front)
    {
        var model = new Model();
        var frame = Frame.Facing(front, 1.04f);
        AddRock(model, frame);
        AddMouth(model, frame);
        AddCart(model, frame.At(new(-.36f, 0, .56f), Turn.Y(14)));
        // Level 1 has these two nuggets, level 2 has six and level 3 has eleven.
        AddGold(model, frame, (.38f, .07f, .50f, .085f), (.50f, .05f, .40f, .06f));
        if (level > 1)
        {
            AddGold(model, frame, (.30f, .06f, .62f, .07f), (.48f, .17f, .48f, .075f), (.56f, .06f, .54f, .07f), (.10f, .70f, -.12f, .09f));
            AddCrane(model, frame);
        }

        if (level > 2)
        {
            AddGold(model, frame, (.40f, .25f, .56f, .08f), (.62f, .10f, .30f, .10f), (-.10f, .66f, -.02f, .08f), (.24f, .60f, 0, .10f), (.14f, .06f, .68f, .06f));
            AddHut(model, frame.At(new(.22f, .80f, -.20f)));
        }

        return model;
    }

    private static void AddRock(Model model, Frame frame)
    {
        model.Add(frame, Stone).Taper(new(0, .22f, -.08f), new(.40f, .30f, .36f), .72f, .72f, .07f, Turn.Y(10));
        model.Add(frame, DarkStone).Taper(new(-.36f, .14f, -.02f), new(.22f, .20f, .26f), .72f, .72f, .07f, Turn.Y(-24));
        model.Add(frame, DarkStone).Taper(new(.36f, .17f, -.06f), new(.22f, .24f, .26f), .72f, .72f, .07f, Turn.Y(30));
        model.Add(frame, Stone).Taper(new(.05f, .48f, -.16f), new(.27f, .17f, .24f), .72f, .72f, .07f, Turn.Y(38));
        model.Add(frame, Stone).Taper(new(-.18f, .40f, -.20f), new(.20f, .14f, .20f), .72f, .72f, .07f, Turn.Y(-12));
        // Moss sits on the tops of the rocks: the upper rock ends at y .65 and its moss is centred
        // at .645. If a rock moves, its moss has to follow.
        model.Add(frame, Grass).Blend(.06f, moss => moss
            .Ellipsoid(new(.05f, .645f, -.16f), new(.20f, .055f, .17f))
            .Ellipsoid(new(-.36f, .335f, -.02f), new(.16f, .05f, .17f))
            .Ellipsoid(new(.20f, .60f, -.05f), new(.07f, .08f, .06f)));
    }

    private static void AddMouth(Model model, Frame frame)
    {
        model.Add(frame, Opening).Plate(new(0, .22f, .34f), Outline.Of(-.17f, -.24f, .17f, -.24f, .17f, .10f, .10f, .19f, -.10f, .19f, -.17f, .10f), .08f, .02f);
        // The posts lean inwards and reach up to about y .43, into the beam, whose lower edge is
        // at .398.
        model.Add(frame, Wood).Box(new(.20f, .21f, .41f), new(.045f, .22f, .05f), .015f, Turn.Z(6)).Box(new(-.20f, .21f, .41f), new(.045f, .22f, .05f), .015f, Turn.Z(-6));
        model.Add(frame, Wood).Box(new(0, .45f, .42f), new(.29f, .052f, .06f), .02f);
        model.Add(frame, Team).Box(new(0, .55f, .43f), new(.19f, .085f, .03f), .02f);
        model.Add(frame, Gold).Drum(new(0, .55f, .46f), .06f, .06f, .02f, .01f, Turn.X(90));
    }

    private static void AddCart(Model model, Frame cart)
    {
        // The tub is 1.3 times wider at the top than at the bottom.
        model.Add(cart, Iron).Taper(new(0, .17f, 0), new(.11f, .085f, .13f), 1.3f, 1.25f, .02f);
        var wheels = model.Add(cart, DarkWood);
        foreach (var (x, z) in Corners.All)
            wheels.Drum(new(.11f * x, .06f, .08f * z), .055f, .055f, .02f, .008f, Turn.Z(90));
        model.Add(cart, Gold).Ball(new(-.04f, .27f, .03f), .07f).Ball(new(.05f, .275f, -.03f), .075f);
    }

    /// <summary>
    /// The turn comes from the position, so nuggets look different without a random seed. One at x
    /// .38, z .50 turns 114 degrees about Y and 100 about X. Moving a nugget therefore also turns
    /// it.
    /// </summary>
    private static void AddGold(Model model, Frame frame, params ReadOnlySpan<(float X, float Y, float Z, float Size)> nuggets)
    {
        foreach (var (x, y, z, size) in nuggets)
            model.Add(frame, Gold).Box(new(x, y, z), new Vector3(1, .85f, 1) * size, size * .35f, Turn.Y(x * 300) * Turn.X(z * 200));
    }

    private static void AddCrane(Model model, Frame frame)
    {
        model.Add(frame, DarkWood).Limb(new(-.42f, .30f, -.10f), new(-.34f, .95f, -.06f), .04f, .034f).Limb(new(-.34f, .95f, -.06f), new(-.18f, .86f, .30f), .036f, .03f);
        // The rope hangs from the end of the beam at y .86 down to .66, which is the rim of the
        // bucket. Change these together.
        model.Add(frame, Rope).Limb(new(-.20f, .86f, .28f), new(-.20f, .66f, .28f), .012f, .012f);
        model.Add(frame, Team).Taper(new(-.20f, .60f, .28f), new(.055f, .06f, .055f), 1.3f, 1.3f, .02f);
    }

    private static void AddHut(Model model, Frame hut)
    {
        model.Add(hut, Wood).Taper(new(0, .16f, 0), new(.20f, .17f, .20f), .8f, .8f, .02f);
        // The roof starts at y .30, below the top of the walls at .33, so no gap shows.
        model.Add(hut, Team).Taper(new(0, .45f, 0), new(.28f, .15f, .28f), .06f, .06f, .02f);
        model.Add(hut, Gold).Ball(new(0, .62f, 0), .05f);
        model.Add(hut, Window).Box(new(0, .15f, .18f), new(.06f, .07f, .02f), .02f);
    }
}
