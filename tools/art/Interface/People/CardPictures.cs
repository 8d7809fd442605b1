using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.People;

/// <summary>The images on cards, cut to the hollow of their frame. Hats and spear tips stick out at the top.</summary>
public static class CardPictures
{
    private const int Width = 142;
    private const int Height = 147;

    /// <summary>How far images extend above the hollow: 13 for the frame, and 12 beyond it.</summary>
    private const int Rise = 25;

    // The key of the card, its portrait, and the scale and position at which the portrait fills the frame.
    private static readonly (string Key, Action<Portraits> Draw, float Scale, float X, float Y)[] Cards =
    [
        ("swordsman", p => p.Swordsman(), .74f, -3, 1),
        ("archer", p => p.Archer(), .74f, -6, 3),
        ("spearman", p => p.Spearman(), .73f, -5, 3),
        ("outrider", p => p.Outrider(), .7f, 1, 4),
        ("shieldbearer", p => p.Shieldbearer(), .68f, 3, 2),
        ("catapult", p => p.Catapult(), .57f, 15, 0),
        ("trebuchet", p => p.Trebuchet(), .53f, 6, 4),
        ("sapper", p => p.Sapper(), .7f, 1, 3),
        ("champion", p => p.Champion(), .69f, 3, 1),
        ("watchtower", p => p.Watchtower(), .62f, 9, 0),
        ("ballista", p => p.Ballista(), .64f, 7, 2),
        ("miningcamp", p => p.Camp(), .61f, 10, -10),
        ("unknown", p => p.Unknown(), .7f, 1, 5),
    ];

    // A colour matrix for locked cards: grey at half brightness, with a hint of violet.
    private static readonly float[] Locked = [.14f, .26f, .08f, 0, .1f, .14f, .26f, .08f, 0, .1f, .15f, .28f, .09f, 0, .14f, 0, 0, 0, 1, 0];

    public static IEnumerable<Picture> Pictures =>
        from card in Cards
        from colours in new[] { null, Locked }
        select new Picture($"card_{card.Key}{(colours == null ? "" : "_locked")}", Width, Height + Rise, p =>
        {
            using (p.Inside(Round(0, -20, Width, Height + Rise + 20, 12)))
            using (p.Layer(colours))
            using (p.At(card.X, card.Y + Rise, card.Scale))
                card.Draw(new Portraits(p, Livery.Home));
        });
}
