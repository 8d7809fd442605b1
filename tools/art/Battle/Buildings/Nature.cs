/*
 * Builds models of plants, rocks, crops and gold from simple shapes. A public method first calls
 * Start for an empty model and a frame that holds the turn and the scale, then adds one part per
 * material and returns the model. Measurements inside a method are therefore in unscaled units,
 * with y as the height above the ground. The methods share no state, so a second call with the
 * same values builds a separate, equal model.
 */
using System.Numerics;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>Plants, rocks and gold on the battlefield.</summary>
public static class Nature
{
    public static Model BuildFir(float size)
    {
        var (model, frame) = Start(0, size);
        AddTrunk(model, frame);
        // Three tapering layers, .27 apart, that get narrower towards the top. Their lower radii
        // are .40, .30 and .20, and their upper ones .10, .065 and .03. A fourth layer would still
        // have a lower radius of .10, but an upper one below zero.
        for (var i = 0; i < 3; i++)
            model.Add(frame, Needle).Drum(new(0, .42f + i * .27f, 0), .40f - i * .10f, .10f - i * .035f, .20f, .07f);
        return model;
    }

    /// <param name="fruit">Whether the tree has apples.</param>
    public static Model BuildTree(float turn, float size, bool fruit)
    {
        var (model, frame) = Start(turn, size);
        AddTrunk(model, frame);
        model.Add(frame, Leaf).Blend(.10f, crown => crown
            .Ball(new(0, .62f, 0), .34f)
            .Ball(new(-.22f, .50f, .05f), .22f)
            .Ball(new(.22f, .52f, -.06f), .23f)
            .Ball(new(.02f, .86f, 0), .22f)
            .Ball(new(0, .50f, .22f), .22f)
            .Ball(new(0, .50f, -.22f), .22f));
        if (fruit)
        {
            // The apples are a part of their own because they need another material than the
            // crown. Their positions follow the crown's balls, so moving those can bury the apples
            // or leave them in the air.
            model.Add(frame, Apple)
                .Ball(new(.20f, .66f, -.28f), .058f)
                .Ball(new(-.22f, .58f, -.20f), .058f)
                .Ball(new(.02f, .84f, -.20f), .058f)
                .Ball(new(-.1f, .6f, .3f), .058f)
                .Ball(new(.26f, .6f, .2f), .058f);
        }

        return model;
    }

    public static Model BuildBush(float turn, float size)
    {
        var (model, frame) = Start(turn, size);
        model.Add(frame, Leaf).Blend(.08f, b => b.Ball(new(0, .12f, 0), .20f).Ball(new(.19f, .09f, 0), .15f).Ball(new(-.18f, .08f, .03f), .14f));
        return model;
    }

    public static Model BuildRock(float turn, float size)
    {
        var (model, frame) = Start(turn, size);
        model.Add(frame, Stone).Blend(.03f, rock => rock.Taper(new(0, .07f, 0), new(.25f, .12f, .18f), .62f, .60f, .07f).Taper(new(-.20f, .04f, .03f), new(.13f, .08f, .12f), .6f, .6f, .05f, Turn.Y(30)));
        model.Add(frame, DarkStone).Taper(new(.27f, .03f, .06f), new(.10f, .07f, .10f), .6f, .6f, .05f, Turn.Y(40));
        return model;
    }

    public static Model BuildCypress(float size)
    {
        var (model, frame) = Start(0, size);
        AddTrunk(model, frame);
        model.Add(frame, Needle).Blend(.06f, crown => crown.Limb(new(0, .42f, 0), new(0, 1.45f, 0), .24f, .05f).Limb(new(.07f, .36f, -.05f), new(.03f, .95f, -.03f), .17f, .10f));
        return model;
    }

    public static Model BuildHaystack(float turn, float size)
    {
        var (model, frame) = Start(turn, size);
        // The lower drum widens from .30 to .35 and the upper one starts at .43, so the top hangs
        // over the base like a cap.
        model.Add(frame, Hay).Drum(new(0, .16f, 0), .30f, .35f, .17f, .05f);
        model.Add(frame, Hay).Drum(new(0, .50f, 0), .43f, .05f, .22f, .05f);
        model.Add(frame, DarkWood).Limb(new(0, .66f, 0), new(.02f, .86f, 0), .03f, .022f);
        return model;
    }

    /// <summary>Thorny arches with berries.</summary>
    public static Model BuildBramble(float turn, float size)
    {
        var (model, frame) = Start(turn, size);
        model.Add(frame, Grass).Blend(.08f, b => b.Ball(new(0, .10f, 0), .21f).Ball(new(.24f, .08f, .05f), .16f).Ball(new(-.23f, .08f, .02f), .17f));
        // The values are the stem's start on the ground, its greatest height and its length along
        // x. The first stem runs from x = -.36 to .14.
        foreach (var (x, z, height, reach) in new[] { (-.36f, -.05f, .42f, .5f), (.05f, -.12f, .52f, .34f), (-.1f, .1f, .36f, .52f) })
        {
            var stem = model.Add(frame, DarkLeather).Rope(.038f, .024f, new(x, .03f, z), new(x + reach * .2f, height * .8f, z), new(x + reach * .5f, height, z), new(x + reach * .85f, height * .75f, z), new(x + reach, .1f, z));
            foreach (var part in (float[])[.2f, .5f, .85f])
            {
                // Thorns start at the full height in the middle and at .78 of it near the ends,
                // which follows the arch of the rope's points. For a height of .42 that is .42 and
                // about .33.
                var thorn = height * (part == .5f ? 1 : .78f);
                stem.Limb(new(x + reach * part, thorn, z), new(x + reach * part + .03f, thorn + .10f, z - .03f), .022f, .004f);
            }

            model.Add(frame, Apple).Ball(new(x + reach * .35f, height * .78f, z - .06f), .055f).Ball(new(x + reach * .72f, height * .72f, z - .06f), .05f);
        }

        return model;
    }

    public static Model BuildPumpkins(float turn, float size)
    {
        var (model, frame) = Start(turn, size);
        foreach (var (x, z, large) in new[] { (-.12f, .04f, 1f), (.2f, -.04f, .72f) })
        {
            // A frame inside the frame, so that the ribs and the stalk can be placed around the
            // pumpkin's own middle. The middle's height shrinks with the pumpkin, from .13 to
            // about .094 for the small one, which keeps both on the ground.
            var pumpkin = frame.At(new(x, .13f * large, z));
            for (var i = 0; i < 6; i++)
            {
                // Six ribs, 60 degrees apart, overlap around the middle and leave grooves between
                // them.
                var (sine, cosine) = MathF.SinCos(i * MathF.Tau / 6);
                model.Add(pumpkin, Pumpkin).Ellipsoid(new(cosine * .09f * large, 0, sine * .09f * large), new Vector3(.11f, .135f, .11f) * large);
            }

            model.Add(pumpkin, DarkWood).Limb(new(0, .1f * large, 0), new(.04f, .2f * large, 0), .03f, .022f);
        }

        return model;
    }

    /// <summary>The gold deposit in the centre of a terrain.</summary>
    public static Model BuildGold(float turn)
    {
        var (model, frame) = Start(turn, .9f);
        model.Add(frame, Stone).Blend(.06f, rock => rock.Ellipsoid(new(0, .05f, 0), new(.30f, .17f, .22f)).Ellipsoid(new(.2f, .04f, .05f), new(.18f, .12f, .16f)));
        // The turn comes from the position, so the nuggets differ without a random number: x = .12
        // gives 48 degrees and x = -.06 gives -24.
        foreach (var (x, y, z, size) in new[] { (-.06f, .19f, -.05f, .10f), (.12f, .17f, -.06f, .085f), (.02f, .27f, .05f, .085f), (-.22f, .10f, -.09f, .07f), (.28f, .10f, -.08f, .065f), (.04f, .10f, -.20f, .07f) })
            model.Add(frame, Gold).Box(new(x, y, z), new(size, size * .9f, size), size * .35f, Turn.Y(x * 400) * Turn.X(30));
        return model;
    }

    /// <summary>
    /// The frame stands at the origin, so the caller decides where the finished model goes.
    /// </summary>
    private static (Model Model, Frame Frame) Start(float turn, float size) => (new Model(), new Frame(default, Turn.Y(turn), size));

    private static void AddTrunk(Model model, Frame frame) => model.Add(frame, DarkWood).Drum(new(0, .16f, 0), .10f, .07f, .18f, .03f);
}
