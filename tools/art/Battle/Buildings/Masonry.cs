/*
 * Supplies the stonework, turrets and damage effects that the building models share. Most methods
 * extend Model: they add parts in the caller's frame and return the stone if damage may carve it
 * later. Rings and scattered stones get their positions from Around. Random placement uses a seed
 * from the caller, so the same call gives the same stones on each run.
 */
using System.Numerics;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>Parts and damage that stone buildings have in common.</summary>
public static class Masonry
{
    public static Part AddBattlements(this Model model, Frame frame, Material stone, Vector3 from, Vector3 to, int count, float size = .07f) =>
        model.Add(frame, stone).Battlements(from, to, count, size);

    /// <summary>
    /// Spreads the stones evenly and puts one on either end. Count must be at least 2: with 1 the
    /// step is 0 / 0 and the position is not a number.
    /// </summary>
    public static Part Battlements(this Part part, Vector3 from, Vector3 to, int count, float size = .07f)
    {
        var turn = Turn.Y(MathF.Atan2(to.X - from.X, to.Z - from.Z) * 180 / MathF.PI);
        for (var i = 0; i < count; i++)
            part.Box(Vector3.Lerp(from, to, i / (count - 1f)), new(size, size * 1.1f, size), .02f, turn);
        return part;
    }

    /// <summary>Adds a ring of battlements.</summary>
    public static Part AddCrown(this Model model, Frame frame, Material stone, float height, float radius, int count, float size)
    {
        var part = model.Add(frame, stone);
        for (var i = 0; i < count; i++)
        {
            // The half step puts the first stone beside the +x axis: with 7 stones it is at 25.7
            // degrees and the next at 77.1. Around runs from +x to +z, against a positive turn
            // about Y, so the turn takes the negative angle to face outwards.
            var angle = (i + .5f) * 360 / count;
            part.Box(Around(angle, radius, height), new(size, size * 1.15f, size), .018f, Turn.Y(-angle));
        }

        return part;
    }

    /// <summary>Adds individual stones that stick out of a round wall.</summary>
    public static Part AddBricks(this Model model, Frame frame, float radius, float bottom, float top, int count, int seed)
    {
        var random = new Random(seed);
        var part = model.Add(frame, DarkWall);
        for (var i = 0; i < count; i++)
        {
            // Even steps with a random shift of up to 57 degrees, so the stones are irregular but
            // still go around the wall. The order of the random calls matters: swapping them moves
            // the stones of every seed.
            var angle = i * 360f / count + random.NextSingle() * 57;
            part.Box(Around(angle, radius - .018f, float.Lerp(bottom, top, random.NextSingle())), new(.028f, .035f, .065f), .014f, Turn.Y(-angle));
        }

        return part;
    }

    /// <summary>Adds a round tower with a cone roof, or with battlements if the roof is gone.</summary>
    /// <returns>The parts that damage can carve holes into.</returns>
    public static IEnumerable<Part> AddTurret(this Model model, Frame frame, float radius, float height, int seed, bool roof, float tilt = 0)
    {
        var body = model.Add(frame, Wall).Drum(new(0, height / 2, 0), radius * 1.08f, radius * .94f, height / 2, .04f);
        // The bricks are not among the returned parts, so holes do not cut them.
        model.AddBricks(frame, radius, .15f, height - .15f, 7, seed);
        var rim = model.Add(frame, Wall).Drum(new(0, height, 0), radius * 1.02f, radius * 1.2f, .085f, .03f);
        // The crown replaces the roof and is returned as stone. Its centre is .13 above the
        // turret's height, so that the stones stand in the rim, which ends at .085.
        if (!roof)
            return [body, rim, model.AddCrown(frame, Wall, height + .13f, radius * 1.02f, 7, radius * .24f)];

        // Roof, gold ring and ball share this frame, so they tilt together while the rim below
        // stays level.
        var top = frame.At(new(0, height + .06f, 0), Turn.Z(tilt));
        model.Add(top, Team).Drum(new(0, radius * .95f, 0), radius * 1.36f, .03f, radius * .95f, .03f);
        model.Add(top, Gold).Ring(new(0, .035f, 0), radius * 1.30f, .034f);
        model.Add(top, Gold).Ball(new(0, radius * 1.95f, 0), .055f);
        model.Add(frame, Opening).Box(new(0, height * .62f, -radius * .98f), new(.045f, .085f, .04f), .03f);
        return [body, rim];
    }

    /// <summary>Adds a small shield in the team colour, for walls.</summary>
    public static void AddCrest(this Model model, Frame frame, float width, float height, float thickness = .03f) =>
        model.Add(frame, Team).Plate(default, Outline.Of(-width, height * .45f, width, height * .45f, width, -height * .2f, 0, -height * .6f, -width, -height * .2f), thickness, .02f);

    /// <summary>
    /// Stones lie between .75 and 1.1 times the radius. A stone uses up three random numbers
    /// whatever the count, so with the same seed a higher count keeps the earlier stones and adds
    /// more: the 16 of a ruined castle include the 7 of a battered one.
    /// </summary>
    public static void AddRubble(this Model model, Frame frame, int count, float radius, int seed)
    {
        var random = new Random(seed);
        for (var i = 0; i < count; i++)
        {
            var (angle, size) = (random.NextSingle() * 360, .06f + .08f * random.NextSingle());
            // The centre is at .6 of the size and the half height is .8, so the stones sink
            // slightly into the ground.
            model.Add(frame, i % 3 == 0 ? DarkWall : Wall)
                .Box(Around(angle, radius * (.75f + .35f * random.NextSingle()), size * .6f),
                    new(size, size * .8f, size), .03f, Turn.Y(angle * 1.6f) * Turn.X(angle));
        }
    }

    /// <summary>
    /// The outline is drawn for size 1, where the crack is .44 high.
    /// </summary>
    public static void AddCrack(this Model model, Frame frame, Vector3 at, float size) =>
        model.Add(frame, Opening).Plate(at, Outline.Of(-.02f, .22f, .04f, .20f, 0, .08f, .09f, .02f, .03f, -.08f, .07f, -.22f, -.03f, -.07f, .03f, 0, -.06f, .06f).Scaled(size), .02f, 0);

    /// <summary>
    /// The place is in world coordinates because the flame has its own unturned frame. Callers
    /// convert it with Frame.Point.
    /// </summary>
    public static void AddFlame(this Model model, Vector3 place, float size)
    {
        var fire = new Frame(place, Quaternion.Identity, size);
        model.Add(fire, Fire).Blend(.05f, f => f
            .Ball(new(0, .08f, 0), .10f)
            .Limb(new(0, .10f, 0), new(.04f, .36f, 0), .085f, .008f)
            .Limb(new(-.06f, .08f, 0), new(-.10f, .24f, 0), .06f, .008f)
            .Limb(new(.07f, .08f, 0), new(.13f, .22f, 0), .055f, .008f));
        model.Add(fire, Ember).Limb(new(0, .07f, -.09f), new(.02f, .20f, -.09f), .055f, .01f);
    }

    public static void AddSmoke(this Model model, Vector3 place, float size) =>
        model.Add(new Frame(place, Quaternion.Identity, size), Smoke).Blend(.07f, s => s
            .Ball(default, .13f)
            .Ball(new(.12f, .13f, 0), .16f)
            .Ball(new(-.06f, .20f, 0), .13f)
            .Ball(new(.16f, .36f, 0), .13f)
            .Ball(new(.30f, .46f, 0), .09f));

    /// <summary>
    /// Point on a level circle: 0 degrees is at +x and 90 at +z.
    /// </summary>
    private static Vector3 Around(float degrees, float radius, float height)
    {
        var (sine, cosine) = MathF.SinCos(degrees * MathF.PI / 180);
        return new Vector3(cosine * radius, height, sine * radius);
    }
}
