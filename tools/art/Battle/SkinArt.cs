using Taloran.Art.Atlases;
using Taloran.Art.Battle.Field;
using Taloran.Art.Battle.Rendering;

namespace Taloran.Art.Battle;

/// <summary>Makes an atlas for each skin but the first, whose pictures are the common ones, and the woods beside the fields.</summary>
public static class SkinArt
{
    /// <summary>Woods lie in the shade and need no finer lines.</summary>
    private const int WoodsUnit = 56;

    public static void Make(string[] names)
    {
        var source = Fingerprint.Of([.. MapArt.Sources, "Battle/Field/Woods.cs", "Battle/Field/Terrain.cs", "Battle/Buildings", "Battle/SkinArt.cs"]);
        foreach (var skin in Skin.All.Where(s => names.Length == 0 || names.Contains(s.Name)))
        {
            var beginning = skin == Skin.Common ? "" : skin.Name + "_";
            var woods = new Atlas(beginning + "woods", WoodsUnit) { FewColours = true, Source = source };
            if (!woods.IsCurrent)
                woods.Write([Woods.Paint(skin, beginning + "woods").Scale((float)WoodsUnit / Thing.Unit)]);
            var atlas = new Atlas(skin.Name, Thing.Unit) { FewColours = true, Source = source };
            if (beginning != "" && !atlas.IsCurrent)
                atlas.Write([.. Terrain.Stones(beginning + "terrain", skin).Select(static p => p.ToSprite(Thing.Unit)), .. DrawCastles(beginning, skin)]);
        }
    }

    /// <summary>Castles and walls as they are seen in a battle, looking to the middle of the field.</summary>
    private static IEnumerable<Sprite> DrawCastles(string beginning, Skin skin) =>
        from thing in BuildingArt.Things.AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism)
        where thing.Name.StartsWith("castle") || thing.Name.StartsWith("wall")
        let side = thing.Name.Contains("right") ? Side.Home : Side.Visitor
        select new Drawing(thing.Build(), Pen.Building(Thing.Unit)).Paint(beginning + thing.NameFor(side), side, skin.Look);
}
