/*
 * Builds a wall segment with a turret at either end, in the same three stages of damage as the
 * castle. Build gathers the wall, its battlements and the turret stone in a list, and returns
 * early if the wall is intact. Otherwise it carves holes into that list and scatters rubble.
 */
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>A piece of wall between two turrets, in front of the castle.</summary>
public static class CastleWall
{
    public static Model Build(float front, Damage damage)
    {
        var model = new Model();
        var frame = Frame.Facing(front, .93f);
        var (intact, nearlyDestroyed) = (damage == Damage.Intact, damage == Damage.NearlyDestroyed);
        model.Add(frame, DarkStone).Box(new(0, .04f, 0), new(.82f, .07f, .26f), .05f);
        List<Part> stone =
        [
            model.Add(frame, Wall).Box(new(0, .30f, 0), new(.74f, .30f, .15f), .03f),
            model.AddBattlements(frame, Wall, new(-.58f, .66f, .02f), new(.58f, .66f, .02f), 5, .08f),
        ];
        var bricks = model.Add(frame, DarkWall);
        foreach (var (x, y) in new[] { (-.45f, .2f), (-.2f, .42f), (.42f, .38f), (.3f, .16f) })
            bricks.Box(new(x, y, .145f), new(.07f, .035f, .02f), .014f);
        // The turret at +x loses its roof at the first damage, the one at -x in the last stage.
        stone.AddRange(model.AddTurret(frame.At(new(.76f, 0, 0)), .19f, .66f, 8, intact));
        stone.AddRange(model.AddTurret(frame.At(new(-.76f, 0, 0)), .19f, .66f, 6, !nearlyDestroyed));
        // The largest hole of the last stage reaches from y .98 down to .26, through the place of
        // the banner, which would hang in the air there.
        if (!nearlyDestroyed)
        {
            model.Add(frame, Team).Box(new(0, .34f, .16f), new(.11f, .19f, .018f), .012f);
            model.Add(frame, Gold).Ball(new(0, .38f, .175f), .05f);
        }

        if (intact)
            return model;
        foreach (var part in stone)
            part.Subtract(frame, holes => CarveHoles(holes, nearlyDestroyed));
        model.AddRubble(frame.At(new(0, 0, .1f)), nearlyDestroyed ? 10 : 4, .45f, 9);
        return model;
    }

    private static void CarveHoles(Part holes, bool nearlyDestroyed)
    {
        // These holes serve both damaged stages; the last one adds four more.
        holes.Ball(new(.40f, .72f, .05f), .22f).Ball(new(.25f, .78f, .1f), .17f).Ball(new(.80f, .80f, .12f), .17f);
        if (nearlyDestroyed)
            holes.Ball(new(.05f, .62f, 0), .36f).Ball(new(-.35f, .70f, .05f), .25f).Ball(new(.5f, .45f, .05f), .28f).Ball(new(-.80f, .72f, .05f), .22f);
    }
}
