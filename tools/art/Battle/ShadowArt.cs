using Taloran.Art.Atlases;
using Taloran.Art.Battle.Troops;

namespace Taloran.Art.Battle;

/// <summary>Makes one atlas of all shadows, because a battle draws them together before everything that stands.</summary>
public static class ShadowArt
{
    public static void Make()
    {
        var source = Fingerprint.Of("Battle");
        var atlas = new Atlas("shadows", Thing.ShadowUnit) { FewColours = true, Source = source };
        if (!atlas.IsCurrent)
            atlas.Write(Thing.DrawShadows([.. Actor.All.SelectMany(TroopArt.Things), .. BuildingArt.Things.Where(t => t.Shades)]));
    }
}
