using Taloran.Art.Atlases;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Troops;

namespace Taloran.Art.Interface.People;

/// <summary>The champions in front of the players' banners before a battle. They look like those in battle, only larger.</summary>
public static class Heroes
{
    // Pixels per world unit. The champion is almost two units high.
    private const float Unit = 400;

    private static readonly Pen Pen = new(Unit, 2, Unit / 34, Unit / 66);

    public static IEnumerable<Sprite> Sprites => [Draw("hero_home", Side.Home, 315), Draw("hero_visitor", Side.Visitor, 225)];

    private static Sprite Draw(string name, Side side, float direction)
    {
        var champion = new Champion();
        var still = champion.Clips[0].Moments.First();
        return new Battle.Rendering.Drawing(champion.Build(still, direction), Pen).Paint(name, side).Trim();
    }
}
