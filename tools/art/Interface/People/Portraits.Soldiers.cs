/*
 * Paints the soldiers, their mounts and the hidden card's figure for cards, whole figures and
 * busts. Public methods are the entry points; Rider, Horse, Hero and Ram are pieces that Outrider
 * and Champion place and scale. Everything is layered from back to front with the shared painter,
 * so weapons held in a hand come before that hand, and plumes and tufts before the headgear that
 * hides their roots. Colours taken from side change with the livery, while the literal ones stay
 * the same for both sides.
 */
using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Icons;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.People;

/// <content>Soldiers, and the animals that they ride.</content>
public sealed partial class Portraits
{
    public void Swordsman()
    {
        // The sword leans 12 degrees to the left around its grip. It goes behind the torso, and
        // the hand at (40, 158) is added later to close over the grip.
        using (p.At(38, 150, 1, -12))
            Arms.Sword(p, 106);
        Torso(side.Main);
        HelmetedHead();
        Hand(40, 158, Skin);
        // The shield reaches x = 208. A whole figure, moved by 4, still holds it within 216, but
        // the card's scale of .74 and offset of -3 put it at about 151, so the card's edge at 142
        // cuts it.
        p.Toy(Circle(166, 178, 42), Iron, 6, 3);
        p.Toy(Circle(166, 178, 33), side.Main, 5, 3, 3);
        p.Toy(Circle(166, 178, 11), Gold, 3, 2, 3);
    }

    /// <summary>The head that represents all troops in icons.</summary>
    public void HelmetedHead()
    {
        // Swordsman and the troops icon both use this head, so a change shows in both. The mail
        // hood comes first and the face is laid over it, which leaves mail only around the face.
        p.Toy("M46 84C38 124 42 150 60 160C84 170 116 170 140 160C158 150 162 124 154 84Z", Mail, 7, 3.5f);
        foreach (var (x, y) in new[] { (58, 146), (74, 152), (90, 155), (106, 154), (122, 150), (136, 142), (52, 128), (142, 124) })
            p.Line($"M{x} {y}q5 5 10 0", Shade(Mail, .35f), 2.4f);
        p.Toy("M62 92C58 128 74 146 100 146C126 146 142 128 138 92Z", Skin, 5, 2.5f, 3.2f);
        Eyes(108, 17, 9, Umber, brow: 15, lift: 3);
        Cheeks(123, 25);
        Laugh(101, 128, 12, 4);
        Tuft(76, 28, 13);
        Tuft(124, 28, 13);
        Tuft(100, 19, 17);
        // The helmet follows the tufts so that it covers whatever of them lies below its top edge.
        p.Toy("M44 92C42 48 70 28 100 28C130 28 158 48 156 92Q100 74 44 92Z", Iron, 8, 4);
        Trim("M47 90Q100 72 153 90", 6);
    }

    public void Archer()
    {
        Tone hair = "#D9622B";
        // The long hair behind the shoulders has to precede torso and head. The fringe is a
        // separate shape, drawn after the face and before the hood.
        p.Toy("M44 92C30 140 44 176 62 186L140 186C160 172 168 136 156 92Z", hair, 6, 3);
        Torso(side.Main, Linen);
        p.Toy(Head(100, 100, 90, 84), Skin, 6, 3);
        Eyes(106, 19, 10, "#A3431B", brow: 18, lift: -1, weight: 5);
        Cheeks(121, 29);
        Smile(101, 126, 9, 2);
        p.Oval(100, 116, 4, 3, Shade(Skin, .25f));
        p.Line("M72 99q-5 -3 -7 0M124 99q5 -3 7 0", Ink, 3);
        p.Toy("M54 104C52 84 70 74 84 70C80 82 108 86 126 76C136 82 146 92 146 106C156 82 146 56 100 54C58 56 46 80 54 104Z", hair, 5, 3, 3);
        p.Toy("M34 124C20 62 54 30 84 18C86 2 104 -8 118 0C130 8 126 22 118 26C158 38 180 84 166 124C160 90 138 66 100 64C62 66 42 88 34 124Z", side.Main, 8, 4);
        p.Line("M58 56q12 -18 30 -24", side.Light, 5, .8f);
        // Bow and string share their end points, (150, 48) and (156, 190), so move them together.
        p.Bar("M150 48C192 78 194 146 156 190", Oak, 8);
        p.Line("M148 50C184 80 186 140 154 186", "#D39A5C", 2.5f);
        p.Line("M150 48L156 190", "#F3EBD8", 2.5f);
        p.Line("M108 152L196 112", Ink, 9);
        p.Line("M108 152L188 115", "#C98F52", 4.5f);
        p.Toy("M186 106L206 104L192 121Z", Steel, 2, 1, 3);
        Hand(166, 126, Skin, 12);
    }

    public void Spearman()
    {
        p.Bar("M158 10V210", "#B67B45", 7.5f, 6.5f);
        p.Line("M156 10V210", "#D9A566", 2);
        // The detail shades the half to the right of x = 158, which gives the blade a ridge. On
        // the card the tip lands at -22 * .73 + 28, about 12, which is above the hollow that
        // starts at 25.
        p.Toy("M158 -22L174 14Q158 32 142 14Z", "#DCE6EE", 0, 0, detail: () => p.Fill("M158 -22L174 14L158 32Z", Shade("#DCE6EE", .3f)));
        p.Toy(Round(149, 24, 18, 16, 4), side.Main, 3, 2, 3);
        Torso(side.Main, Linen);
        p.Toy(Head(100, 102, 94, 86), Tan, 6, 3);
        Eyes(102, 20, 9, "#6B3F23", brow: 13, weight: 7);
        Nose(112);
        // The moustache comes after the nose and overlaps its lower part.
        p.Toy("M100 117C88 110 70 116 60 132C74 134 90 134 100 126C110 134 126 134 140 132C130 116 112 110 100 117Z", "#7A4726", 4, 2.5f, 3);
        // The knob spans 21 to 39 and the helmet begins at 34, so only its upper part remains
        // visible.
        p.Toy(Circle(100, 30, 9), Gold, 3, 2, 3);
        p.Toy("M32 88C30 80 44 74 56 74C58 42 80 34 100 34C120 34 142 42 144 74C156 74 170 80 168 88C150 98 50 98 32 88Z", Iron, 7, 3.5f);
        p.Bar("M58 72C80 80 120 80 142 72", side.Main, 7, 6);
        Trim("M35 88C60 97 140 97 165 88", 3);
        Hand(157, 150, Tan);
    }

    public void Outrider()
    {
        // Scales multiply with the one set by the card: .84 within .7 draws the rider at about
        // .59. The horse comes second because its head stands in front of him.
        using (p.At(-14, 4, .84f))
            Rider();
        using (p.At(146, 114, .98f))
            Horse();
    }

    private void Rider()
    {
        Torso(side.Main, Linen);
        p.Toy(Head(100, 100, 90, 84), Skin, 6, 3);
        Eyes(106, 19, 9, "#7A4726", brow: 16, lift: 3, look: 2);
        Cheeks(121, 28);
        Smile(104, 126, 12, 5);
        p.Toy("M56 92C52 80 60 68 74 66C90 78 128 78 140 70C150 80 148 96 144 104C146 90 140 84 128 82C104 90 72 88 56 92Z", "#8A4E28", 4, 2, 3);
        // The feather is painted before the cap, which covers its lower end.
        p.Toy("M92 32C84 6 100 -22 128 -28C126 -10 134 14 116 34Z", "#FFF8E8", 6, 3, 3.5f);
        p.Line("M122 -16Q108 6 104 30", "#CDBFA4", 3);
        p.Toy("M36 66C30 36 62 22 104 22C146 22 170 40 164 66C140 82 62 82 36 66Z", side.Main, 8, 4);
        p.Line("M56 48q14 -14 38 -16", side.Light, 5, .8f);
        Trim("M40 68C66 82 136 82 161 68", 6);
    }

    public void Shieldbearer()
    {
        p.Bar("M30 90L52 150", Palette.Wood, 7);
        // Eight spikes, from 0 to 315 degrees; stopping before 360 avoids painting the first one
        // twice. They start 17 units from the centre, inside the ball of radius 21 that is drawn
        // next, so no gap shows at their base.
        for (var turn = 0; turn < 360; turn += 45)
        {
            using (p.At(26, 78, 1, turn))
                p.Toy("M-7 -17L0 -35L7 -17Z", Iron, 2, 1, 3);
        }

        p.Toy(Circle(26, 78, 21), Mail, 6, 3);
        Torso(Mail);
        p.Toy("M92 26C76 14 80 -14 102 -18C122 -14 128 8 112 24Z", side.Main, 5, 3);
        p.Toy("M46 130C42 52 62 26 100 26C138 26 158 52 154 130C134 146 66 146 46 130Z", Iron, 9, 4.5f);
        // The dark slit carries the eyes, and the gold bar follows so that it runs down between
        // them. The slit, eyes and bar depend on that order.
        p.Fill("M58 84Q100 72 142 84L140 104Q100 94 60 104Z", "#241A22", Ink, 3);
        p.Oval(80, 92, 6, 6, White);
        p.Oval(120, 92, 6, 6, White);
        p.Toy("M93 28H107V142Q100 146 93 142Z", Gold, 4, 2, 3);
        p.Line("M72 116v10M84 119v10M116 119v10M128 116v10", Shade(Iron, .5f), 4);
        Hand(50, 154, Mail, 12);
        // The shield is in front of everything on the right. Its coloured field is a smaller copy
        // of the outline, so both paths need the same change.
        p.Toy("M96 128Q142 112 188 128V168C186 204 164 222 142 232C120 222 98 204 96 168Z", Iron, 7, 3.5f);
        p.Toy("M106 136Q142 124 178 136V168C176 194 160 210 142 218C124 210 108 194 106 168Z", side.Main, 6, 3, 3);
        p.Toy(Star(142, 158, 18), Gold, 3, 2, 3);
    }

    public void Sapper()
    {
        Torso(side.Main, Linen);
        p.Toy("M46 92C36 130 48 152 60 156H140C152 152 164 130 154 92Z", "#6B3F23", 6, 3);
        p.Toy(Head(100, 106, 88, 84), Skin, 6, 3);
        Cheeks(127, 28);
        Laugh(100, 130, 15, 5);
        p.Oval(100, 121, 6, 4.5f, Shade(Skin, .28f));
        // The strap runs across the whole face and the goggles cover it in the middle. They take
        // the place of the eyes, which are not drawn here.
        p.Bar("M50 100H150", "#5F3B20", 6, 6);
        foreach (var x in new[] { 80, 120 })
        {
            p.Toy(Circle(x, 102, 19), Gold, 5, 3);
            p.Toy(Circle(x, 102, 12), "#8FE3F2", 4, 2, 3);
            p.Line($"M{x - 6} 101q2 -6 7 -7", White, 3.4f);
        }

        p.Toy("M44 80C38 34 66 2 100 2C134 2 162 34 156 80Q100 64 44 80Z", "#45414F", 10, 4.5f);
        p.Line("M62 44q8 -20 28 -26", "#9A94AB", 7);
        p.Bar("M47 80Q100 62 153 80", side.Main, 9, 6);
        p.Toy(Round(88, -8, 24, 14, 4), "#77717F", 3, 2, 3);
        // The fuse is relative to its start and ends at (114, -22), beside the spark at (118,
        // -20). The glow goes under the two stars, the smaller of which is the bright core.
        p.Bar("M100 -8q2 -14 14 -14", "#D9B98A", 3.5f, 3.5f);
        p.Glow(118, -20, 32, "#FFD34A", .95f);
        // A radius of 17 takes the spark up to -37, which the card's scale of .7 and shift of 28
        // turn into about 2, just below the top of the image.
        p.Fill(Star(118, -20, 17, 7, .5f), "#FF9A2A", Ink, 2.5f);
        p.Fill(Star(118, -20, 8, 7, .5f), "#FFF3B0");
    }

    /// <summary>
    /// Standing, he is shown alone at full size. Otherwise he shrinks to make room for the ram in
    /// front of him, whose lowest wool comes to 130 * .64 + 134, about 217, and so runs past the
    /// card's lower edge at about 212.
    /// </summary>
    public void Champion()
    {
        if (standing)
        {
            Hero();
            return;
        }

        using (p.At(0, 4, .86f))
            Hero();
        using (p.At(152, 134, .64f))
            Ram();
    }

    private void Hero()
    {
        p.Bar("M28 40L54 164", Palette.Wood, 8);
        // The tilt of -12 follows the handle, which moves 26 sideways over a height of 124. If the
        // handle's ends change, the angle and the hand at (52, 158) have to follow.
        using (p.At(28, 34, 1, -12))
        {
            p.Toy(Round(-34, -24, 68, 44, 7), Armour, 7, 4);
            p.Toy(Round(-40, -28, 14, 52, 5), Gold, 3, 2, 3.2f);
            p.Toy(Round(26, -28, 14, 52, 5), Gold, 3, 2, 3.2f);
        }

        Torso("#E9E2D2");
        p.Toy("M36 226C30 180 44 152 70 150L84 226Z", Armour, 6, 3);
        p.Toy("M164 226C170 180 156 152 130 150L116 226Z", Armour, 6, 3);
        // The horns are mirror images about x = 100. Head and helmet are painted over their inner
        // ends.
        p.Toy("M60 62C36 60 22 42 26 12C38 30 54 38 72 42Z", "#FFF6E0", 5, 3);
        p.Toy("M140 62C164 60 178 42 174 12C162 30 146 38 128 42Z", "#FFF6E0", 5, 3);
        p.Toy(Head(100, 98, 96, 88), Tan, 6, 3);
        Eyes(102, 20, 8, "#5B3218", brow: 13, lift: 5, weight: 8);
        // The beard covers the lower face, so the mouth, the strands and the nose have to come
        // after it.
        p.Toy("M50 100C56 112 66 116 78 116C88 110 94 114 100 118C106 114 112 110 122 116C134 116 144 112 150 100C160 140 138 178 100 190C62 178 40 140 50 100Z", "#8A4E28", 7, 3.5f);
        p.Line("M84 128Q100 138 116 128", "#4E2814", 4.5f);
        p.Line("M74 150Q80 160 84 170M126 150Q120 160 116 170M100 152V176", Shade("#8A4E28", .35f), 3.5f);
        Nose(112);
        Tuft(78, 24, 12);
        Tuft(122, 24, 12);
        Tuft(100, 14, 16);
        p.Toy("M46 88C44 46 70 26 100 26C130 26 156 46 154 88Q100 70 46 88Z", Iron, 8, 4);
        Trim("M49 86Q100 68 151 86", 7);
        p.Toy("M100 44L110 58L100 72L90 58Z", side.Main, 3, 2, 3);
        Hand(52, 158, Armour, 13);
    }

    /// <summary>
    /// Uses fixed greys, so the livery makes no difference. The shoulders end at 230, below the cut
    /// of both the card and the bust.
    /// </summary>
    public void Unknown()
    {
        p.Toy("M34 230C32 176 52 150 100 146C148 150 168 176 166 230Z", "#5E5B6A", 0, 0);
        p.Toy("M40 112C28 48 62 14 100 10C138 14 172 48 160 112C160 150 130 160 100 160C70 160 40 150 40 112Z", "#6E6B7C", 7, 3);
        p.Fill("M56 106C56 66 144 66 144 106C144 138 120 146 100 146C80 146 56 138 56 106Z", "#3A3746", Ink, 3);
    }

    /// <summary>
    /// Draws the head around the origin, so that Outrider can place it with a single offset and
    /// scale.
    /// </summary>
    private void Horse()
    {
        Tone coat = "#9A6238";
        foreach (var ear in new[] { -1, 1 })
        {
            // A negative x scale mirrors the ear and its lining, so one pair of paths serves both
            // sides. The head is painted afterwards and hides where the ears begin.
            using (p.Stretched(ear * 24, -42, ear, 1, 14))
            {
                p.Toy("M-3 0C-12 -22 -6 -34 2 -40C12 -28 14 -12 10 0Z", coat, 3, 2, 3.5f);
                p.Fill("M1 -8C-3 -20 0 -26 3 -30C7 -22 8 -14 6 -8Z", "#E3A98C");
            }
        }

        p.Toy("M-32 -34C-32 -62 32 -62 32 -34C36 -10 28 6 30 30C30 58 -30 58 -30 30C-28 6 -36 -10 -32 -34Z", coat, 7, 3.5f);
        p.Toy("M-30 30C-32 12 -14 6 0 6C14 6 32 12 30 30C28 54 -28 54 -30 30Z", "#D9A67C", 5, 3, 3.2f);
        p.Oval(-11, 28, 4, 5.5f, Ink);
        p.Oval(11, 28, 4, 5.5f, Ink);
        p.Line("M-10 41Q0 46 10 41", Ink, 3);
        p.Oval(-19, -20, 5.5f, 8, Ink);
        // Both highlights sit 2 units left of their pupil, at -21 and 17, so the light comes from
        // the same side. Mirroring them would break that.
        p.Oval(-21, -23, 2, 2.6f, White);
        p.Oval(19, -20, 5.5f, 8, Ink);
        p.Oval(17, -23, 2, 2.6f, White);
        p.Bar("M-32 2Q0 -8 32 2", side.Main, 5, 5);
        p.Toy(Circle(-31, 2, 6), Gold, 2, 1, 3);
        p.Toy(Circle(31, 2, 6), Gold, 2, 1, 3);
        p.Toy("M-16 -56C-8 -74 14 -72 18 -54C16 -38 6 -30 0 -22C-6 -30 -18 -40 -16 -56Z", "#4E2E1C", 4, 2, 3.2f);
    }

    private void Ram()
    {
        Tone wool = "#F3EBD8";
        Tone hide = "#5F4331";
        // The fleece is a cluster of overlapping circles behind the face, listed in mirrored pairs
        // around one in the middle.
        foreach (var (x, y, radius) in new[] { (-26, 98, 32), (26, 98, 32), (-42, 64, 26), (42, 64, 26), (0, 66, 30), (-40, 36, 22), (40, 36, 22) })
            p.Toy(Circle(x, y, radius), wool, 6, 3, 3.2f);
        p.Toy("M-25 -30C-25 -54 25 -54 25 -30C29 -8 21 10 22 32C20 56 -20 56 -22 32C-21 10 -29 -8 -25 -30Z", hide, 6, 3);
        p.Toy("M-22 30C-22 16 -10 12 0 12C10 12 22 16 22 30C20 52 -20 52 -22 30Z", "#A47B5A", 4, 2.5f, 3.2f);
        p.Line("M-8 26L0 33L8 26M0 33V40", Ink, 3.2f);
        foreach (var x in new[] { -13, 13 })
        {
            p.Oval(x, -10, 7, 8.5f, White);
            p.Oval(x, -9, 4, 6, Ink);
        }

        foreach (var direction in new[] { -1, 1 })
        {
            // The horn is written for the right side and flipped for the left, with a shift of 1
            // outwards. The highlight and the ridges follow the same curve, so they have to be
            // adapted if the horn changes.
            using (p.Stretched(direction, 0, direction, 1))
            {
                const string horn = "M16 -42C44 -62 72 -38 66 -8C62 14 36 16 34 -4C33 -14 42 -18 48 -12";
                p.Bar(horn, Gold, 13, 7);
                p.Line("M16 -45C44 -65 74 -41 69 -11", "#FFF0B0", 3, .9f);
                p.Line("M34 -57L37 -45M52 -49L47 -38M65 -32L55 -27M68 -12L57 -11M58 8L52 -1", Shade(Gold, .35f), 3);
            }
        }

        // The curls come last to hide the roots of the horns: those start at 17 on either side,
        // within the circles of radius 11 around 14.
        foreach (var (x, y, radius) in new[] { (-14, -42, 11), (14, -42, 11), (0, -48, 14) })
            p.Toy(Circle(x, y, radius), wool, 4, 2, 3.2f);
    }
}
