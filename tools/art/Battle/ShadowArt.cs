using Taloran.Art.Atlases;
using Taloran.Art.Battle.Troops;

namespace Taloran.Art.Battle;

/// <summary>Generates the atlas of shadows for troops, buildings and props. Battles draw them below everything that stands on the ground.</summary>
public static class ShadowArt
{
    public static void Generate()
    {
        var source = Fingerprint.Of("Battle");
        var atlas = new Atlas("shadows", BattleModel.ShadowUnit) { UsesPalette = true, SourceHash = source };
        if (!atlas.IsCurrent)
            atlas.Write(BattleModel.DrawShadows([.. Actor.All.SelectMany(TroopArt.GetModels), .. BuildingArt.Models.Where(t => t.CastsShadow)]));
    }
}
