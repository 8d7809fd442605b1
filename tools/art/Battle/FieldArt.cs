using Taloran.Art.Atlases;
using Taloran.Art.Battle.Field;
using Taloran.Art.Interface;

namespace Taloran.Art.Battle;

/// <summary>Generates the atlas of terrains, signs, projectiles, effects and fog.</summary>
public static class FieldArt
{
    public static IReadOnlyList<Picture> Pictures { get; } =
        [.. Terrain.Pictures, .. Signs.Pictures, .. Missiles.Pictures, .. Effects.Pictures, .. Fog.Pictures];

    public static void Generate()
    {
        var source = Fingerprint.Of("Battle/Field", "Battle/Rendering/View.cs", "Interface/Drawing", "Interface/Picture.cs");
        var atlas = new Atlas("field", BattleModel.Unit) { UsesPalette = true, SourceHash = source };
        if (!atlas.IsCurrent)
            atlas.Write(Pictures.Select(p => p.ToSprite(BattleModel.Unit)));
    }
}
