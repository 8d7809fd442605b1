/*
 * Builds the castle in three stages of damage. Build collects the stone parts that the curtain,
 * keep, turrets and gate return, while roofs, banners, windows and doors go straight into the
 * model. If the castle is not intact, AddDamage then carves one set of holes out of the collected
 * stone and adds cracks, rubble, smoke and fire. A part that should break must therefore be in
 * that list before AddDamage runs.
 */
using System.Numerics;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>How badly a castle or wall is damaged.</summary>
public enum Damage
{
    /// <summary>
    /// The numeric values are part of the sprite names, so reordering the stages would rename
    /// sprites.
    /// </summary>
    Intact,
    Battered,
    NearlyDestroyed,
}

/// <summary>A keep between four towers, behind a gatehouse.</summary>
public static class Castle
{
    /// <summary>
    /// Centre of the keep from front to back. The battlements are written out around it, from -.50
    /// to .34, and the windows and crest follow its front face, so move them along with it.
    /// </summary>
    private const float KeepDepth = -.08f;

    /// <param name="front">The compass direction that the gate faces.</param>
    public static Model Build(float front, Damage damage)
    {
        var model = new Model();
        var frame = Frame.Facing(front, .93f);
        var (intact, nearlyDestroyed) = (damage == Damage.Intact, damage == Damage.NearlyDestroyed);
        model.Add(frame, DarkStone).Box(new(0, .05f, 0), new(1.02f, .09f, .98f), .07f);

        // AddCurtain, AddKeep and AddGate are iterators: they add nothing to the model until they
        // are enumerated. The spread runs them to the end, including the steps after their last
        // yield.
        List<Part> stone = [.. AddCurtain(model, frame), .. AddKeep(model, frame, damage)];
        // Roofs go stage by stage. Battered takes the one at +x, +z and tilts its neighbour at -x,
        // +z by 10 degrees. NearlyDestroyed leaves just the one at -x, -z, tilted by 16.
        stone.AddRange(model.AddTurret(frame.At(new(.80f, 0, -.76f)), .25f, 1.16f, 1, !nearlyDestroyed));
        stone.AddRange(model.AddTurret(frame.At(new(-.80f, 0, -.76f)), .25f, 1.16f, 2, true, nearlyDestroyed ? 16 : 0));
        stone.AddRange(model.AddTurret(frame.At(new(.80f, 0, .76f)), .25f, .92f, 3, intact));
        stone.AddRange(model.AddTurret(frame.At(new(-.80f, 0, .76f)), .25f, .92f, 4, !nearlyDestroyed, intact ? 0 : -10));
        stone.AddRange(AddGate(model, frame, nearlyDestroyed));
        if (!intact)
            AddDamage(model, frame, stone, nearlyDestroyed);
        return model;
    }

    private static IEnumerable<Part> AddCurtain(Model model, Frame frame)
    {
        foreach (var side in (int[])[1, -1])
        {
            yield return model.Add(frame, Wall).Box(new(.78f * side, .36f, 0), new(.12f, .36f, .75f), .03f);
            yield return model.AddBattlements(frame, Wall, new(.80f * side, .77f, -.5f), new(.80f * side, .77f, .5f), 4);
            yield return model.Add(frame, Wall).Box(new(0, .36f, .74f * side), new(.78f, .36f, .12f), .03f);
        }

        // Battlements on the rear wall. The front has none here because the gatehouse brings its
        // own. The row ends at .5, where the corner turrets begin.
        yield return model.AddBattlements(frame, Wall, new(-.5f, .77f, -.76f), new(.5f, .77f, -.76f), 4);
    }

    private static IEnumerable<Part> AddKeep(Model model, Frame frame, Damage damage)
    {
        yield return model.Add(frame, Wall).Taper(new(0, .70f, KeepDepth), new(.46f, .70f, .44f), .93f, .93f, .05f);
        yield return model.Add(frame, Wall).Box(new(0, 1.38f, KeepDepth), new(.50f, .075f, .48f), .03f);
        // The two side rows hold the corners. The front and back rows add the two between them, at
        // x -.15 and .15, so no corner is doubled.
        yield return model.Add(frame, Wall)
            .Battlements(new(.44f, 1.50f, -.50f), new(.44f, 1.50f, .34f), 4)
            .Battlements(new(-.44f, 1.50f, -.50f), new(-.44f, 1.50f, .34f), 4)
            .Battlements(new(-.15f, 1.50f, .34f), new(.15f, 1.50f, .34f), 2)
            .Battlements(new(-.15f, 1.50f, -.50f), new(.15f, 1.50f, -.50f), 2);
        if (damage != Damage.NearlyDestroyed)
        {
            model.Add(frame, Team).Taper(new(0, 1.72f, KeepDepth), new(.38f, .34f, .36f), .04f, .04f, .03f);
            model.Add(frame, Gold).Ball(new(0, 2.08f, KeepDepth), .06f);
        }

        // Not yielded, so the holes leave the windows and the crest whole. Damage shows in the
        // material instead.
        model.Add(frame, damage == Damage.Intact ? Window : Opening)
            .Box(new(-.2f, 1.05f, .345f), new(.06f, .11f, .05f), .05f)
            .Box(new(.2f, 1.05f, .345f), new(.06f, .11f, .05f), .05f);
        model.AddCrest(frame.At(new(0, 1.07f, .37f)), .11f, .29f);
    }

    private static IEnumerable<Part> AddGate(Model model, Frame frame, bool nearlyDestroyed)
    {
        yield return model.Add(frame, DarkWall).Box(new(0, .44f, .84f), new(.36f, .46f, .17f), .04f);
        yield return model.AddBattlements(frame, DarkWall, new(-.28f, .95f, .90f), new(.28f, .95f, .90f), 3, .075f);
        // The gold plate is wider than the door, .22 against .165, and lies .02 further back, so
        // it shows as a rim around it.
        model.Add(frame, Gold).Plate(new(0, .28f, 1.0f), Outline.Of(-.22f, -.27f, .22f, -.27f, .22f, .12f, .15f, .25f, 0, .31f, -.15f, .25f, -.22f, .12f), .035f, .02f);
        model.Add(frame, nearlyDestroyed ? Opening : Wood).Plate(new(0, .27f, 1.02f), Outline.Of(-.165f, -.27f, .165f, -.27f, .165f, .10f, .11f, .20f, 0, .25f, -.11f, .20f, -.165f, .10f), .035f, .015f);
        if (!nearlyDestroyed)
        {
            model.Add(frame, Iron).Box(new(0, .10f, 1.05f), new(.16f, .022f, .015f), .008f).Box(new(0, .34f, 1.05f), new(.16f, .022f, .015f), .008f)
                .In(DarkWood).Box(new(0, .24f, 1.055f), new(.012f, .22f, .012f), .005f);
            // This banner falls in the last stage; its twin at -.52 stays.
            model.Add(frame, Team).Box(new(.52f, .42f, .865f), new(.075f, .22f, .018f), .012f);
        }

        model.AddCrest(frame.At(new(0, .74f, 1.02f)), .12f, .27f);
        model.Add(frame, Gold).Ball(new(0, .755f, 1.05f), .045f);
        model.Add(frame, Team).Box(new(-.52f, .42f, .865f), new(.075f, .22f, .018f), .012f);
    }

    private static void AddDamage(Model model, Frame frame, List<Part> stone, bool nearlyDestroyed)
    {
        // The holes are given in the castle's frame, although turrets have frames of their own.
        // One hole can thus cut through several neighbouring parts at the same place.
        foreach (var part in stone)
            part.Subtract(frame, holes => CarveHoles(holes, nearlyDestroyed));
        foreach (var (at, size) in nearlyDestroyed
            ? new[] { (new Vector3(-.22f, .80f, .375f), 1f), (new(.58f, .45f, .875f), .9f), (new(-.62f, .30f, .875f), .8f) }
            : [(new(.28f, .86f, .375f), .8f), (new(-.60f, .50f, .875f), .7f)])
        {
            model.AddCrack(frame, at, size);
        }

        model.AddRubble(frame, nearlyDestroyed ? 16 : 7, 1.12f, 5);
        if (!nearlyDestroyed)
        {
            // Smoke and flames take a world position and stay upright, so the point is converted
            // from the castle's frame first. This one rises from the first hole in CarveHoles.
            model.AddSmoke(frame.Point(new(.84f, 1.06f, .8f)), .7f);
            return;
        }

        model.AddFlame(frame.Point(new(.24f, 1.16f, .20f)), 1.7f);
        model.AddFlame(frame.Point(new(.80f, .62f, .72f)), 1.35f);
        model.AddFlame(frame.Point(new(-.78f, .78f, .80f)), 1.15f);
        model.AddSmoke(frame.Point(new(.15f, 1.75f, -.1f)), 1.3f);
    }

    /// <summary>
    /// The first four holes belong to both damaged stages, so the last stage keeps the earlier
    /// damage and adds to it.
    /// </summary>
    private static void CarveHoles(Part holes, bool nearlyDestroyed)
    {
        Hole(.82f, 1.04f, .95f, .20f);
        Hole(.95f, .72f, .15f, .17f);
        Hole(-.30f, 1.50f, .40f, .18f);
        Hole(-.50f, .74f, .90f, .12f);
        if (!nearlyDestroyed)
            return;
        Hole(.35f, 1.50f, .15f, .42f);
        Hole(.88f, .75f, .55f, .34f);
        Hole(.82f, 1.22f, -.70f, .27f);
        Hole(-.86f, .96f, .86f, .25f);
        Hole(-.40f, .98f, .90f, .20f);
        Hole(-.15f, 1.2f, .50f, .2f);
        Hole(.30f, .95f, .95f, .17f);
        Hole(.98f, .42f, -.2f, .2f);

        // Three overlapping balls give a ragged edge. For size .20 at (.82, 1.04, .95), the second
        // has radius .124 at (.96, 1.10, .99) and the third .12 at (.72, 1.16, .89).
        void Hole(float x, float y, float z, float size) => holes
            .Ball(new(x, y, z), size)
            .Ball(new(x + size * .7f, y + size * .3f, z + size * .2f), size * .62f)
            .Ball(new(x - size * .5f, y + size * .6f, z - size * .3f), size * .6f);
    }
}
