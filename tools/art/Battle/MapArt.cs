using Taloran.Art.Atlases;
using Taloran.Art.Battle.Field;

namespace Taloran.Art.Battle;

/// <summary>Makes one atlas for each map, with the picture of its ground, and one for the woods beside all of them.</summary>
public static class MapArt
{
    public static void Make(string[] names)
    {
        var source = Fingerprint.Of("Battle/Shapes", "Battle/Rendering", "Battle/Buildings/Nature.cs", "Battle/Field/Map.cs", "Battle/Field/Ground.cs", "Interface/Drawing");
        foreach (var map in Map.All)
            Write(map.Name, source, () => Ground.Paint(map));
        Write("woods", Fingerprint.Of("Battle/Shapes", "Battle/Rendering", "Battle/Buildings/Nature.cs", "Battle/Field/Woods.cs", "Interface/Drawing"), Woods.Paint);

        void Write(string name, string fingerprint, Func<Sprite> paint)
        {
            var atlas = new Atlas(name, Thing.Unit) { FewColours = true, Source = fingerprint };
            if ((names.Length == 0 || names.Contains(name)) && !atlas.IsCurrent)
                atlas.Write([paint()]);
        }
    }
}
