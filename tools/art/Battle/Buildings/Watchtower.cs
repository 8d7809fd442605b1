/*
 * Builds the watchtower from the ground upwards: base, wall, platform, posts, roof, door and
 * crest, and then the watchman. All parts go into one model and hang on one frame, which turns
 * them to the given front and enlarges them by 1.08. Heights are absolute within that frame, so a
 * change to one storey means moving everything above it too.
 */
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>A round tower with a cone roof and a watchman under it.</summary>
public static class Watchtower
{
    private static readonly Clothes Watchman = new(TeamLight, White, Cream, Leather, Skin, HasLegs: false);

    public static Model Build(float front)
    {
        var model = new Model();
        var frame = Frame.Facing(front, 1.08f);
        model.Add(frame, DarkStone).Drum(new(0, .06f, 0), .44f, .42f, .08f, .05f);
        model.Add(frame, Wall).Drum(new(0, .58f, 0), .34f, .26f, .52f, .03f);
        model.AddBricks(frame, .31f, .2f, .9f, 9, 3);
        model.Add(frame, Wood).Drum(new(0, 1.08f, 0), .28f, .40f, .08f, .03f);
        model.AddCrown(frame, Wood, 1.185f, .355f, 9, .062f);
        // The posts are limbs of a single part. They lean inwards slightly, from .24 to .22 times
        // the corner's values.
        var posts = model.Add(frame, DarkWood);
        foreach (var (x, z) in Corners.All)
            posts.Limb(new(.24f * x, 1.15f, .24f * z), new(.22f * x, 1.85f, .22f * z), .034f, .034f);
        model.Add(frame, Team).Drum(new(0, 2.04f, 0), .44f, .03f, .24f, .03f);
        model.Add(frame, Gold).Ring(new(0, 1.815f, 0), .415f, .036f);
        model.Add(frame, Gold).Ball(new(0, 2.28f, 0), .05f);
        model.Add(frame, Opening).Plate(new(0, .26f, .335f), Outline.Of(-.10f, -.22f, .10f, -.22f, .10f, .06f, 0, .15f, -.10f, .06f), .02f, .012f);
        model.AddCrest(frame.At(new(0, .74f, .30f)), .12f, .27f);

        // Creating the figure adds it to the model, and only then is its head frame known, which
        // the white cap needs.
        var watchman = new Figure(model, frame.At(new(0, 1.10f, .12f), null, .70f), new Pose(), Watchman);
        model.Add(watchman.Head, White).Ellipsoid(new(0, .10f, -.02f), new(.26f, .17f, .25f));
        return model;
    }
}
