/*
 * Builds the model of an unfinished tower: a low hollow wall, four poles with rails and planks
 * around it, and piles of material in front. It takes no parameters, so there is one model for any
 * level or damage.
 */
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>A tower under construction: a half-finished wall in scaffolding.</summary>
public static class ConstructionSite
{
    public static Model Build()
    {
        var model = new Model();
        var frame = Frame.Facing(300, 1.04f);
        model.Add(frame, Earth).Box(new(0, .04f, 0), new(.50f, .06f, .50f), .04f);
        // The first box hollows the wall out from y .14 upwards and leaves sides about .09 thick.
        // The second breaks away the corner at +x, +z down to .28, and the third cuts a notch, so
        // the top edge looks unfinished.
        model.Add(frame, Wall).Taper(new(0, .22f, 0), new(.36f, .20f, .36f), .97f, .97f, .03f).Subtract(gap => gap
            .Box(new(0, .40f, 0), new(.27f, .26f, .27f), .02f)
            .Box(new(.30f, .48f, .30f), new(.22f, .20f, .22f), .02f)
            .Box(new(-.1f, .46f, .34f), new(.1f, .12f, .1f), .02f));
        foreach (var (x, z) in Corners.All)
            model.Add(frame, Wood).Limb(new(.44f * x, 0, .44f * z), new(.42f * x, .92f, .42f * z), .038f, .034f);
        var rails = model.Add(frame, DarkWood);
        foreach (var side in (float[])[1, -1])
        {
            rails.Limb(new(-.48f, .62f, .44f * side), new(.48f, .62f, .44f * side), .030f, .030f)
                .Limb(new(.44f * side, .66f, -.48f), new(.44f * side, .66f, .48f), .030f, .030f)
                .Limb(new(-.42f, .12f, .45f * side), new(.42f, .58f, .45f * side), .024f, .024f);
        }

        model.Add(frame, Wood).Box(new(0, .70f, -.34f), new(.46f, .025f, .12f), .012f).Box(new(-.34f, .705f, 0), new(.12f, .025f, .44f), .012f);
        // In changes the material for the shapes after it. The planks rise by .055 and get shorter
        // by .03 at either end.
        model.Add(frame, Wood)
            .Box(new(.40f, .05f, .66f), new(.26f, .024f, .09f), .01f).In(DarkWood)
            .Box(new(.40f, .105f, .66f), new(.23f, .024f, .09f), .01f).In(Wood)
            .Box(new(.40f, .16f, .66f), new(.20f, .024f, .09f), .01f);
        model.Add(frame, DarkWall).Box(new(-.40f, .07f, .64f), new(.10f, .065f, .08f), .02f).In(Wall).Box(new(-.32f, .18f, .64f), new(.09f, .05f, .07f), .02f, Turn.Y(20));
        return model;
    }
}
