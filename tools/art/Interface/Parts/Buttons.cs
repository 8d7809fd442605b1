/*
 * Builds the button pictures from a table of colours crossed with a table of sizes, plus two small
 * buttons with a fixed sign and the wide battle button. Each button comes as a pair: one picture
 * at rest and one whose name ends in _pressed. Pictures gathers them and builds a new list at each
 * read. The drawing sits in lambdas that are handed to Picture, and Block does most of the
 * painting.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Icons;

namespace Taloran.Art.Interface.Parts;

/// <summary>All buttons, at rest and pressed.</summary>
public static class Buttons
{
    /// <summary>
    /// The name becomes part of the picture's name, as in button_green_108, so renaming an entry
    /// renames ten pictures: five sizes, each in two states.
    /// </summary>
    private static readonly (string Name, Block Block)[] Colours =
    [
        ("green", Block.Green), ("orange", Block.Orange), ("blue", Block.Blue), ("red", Block.Red), ("gold", Block.Gold),
        ("purple", Block.Purple), ("wood", Block.Wood), ("parchment", Block.Parchment), ("grey", Block.Grey),
    ];

    // Height, corner radius and lip. Height 76 is for icons alone, 108 for icons above a label.
    private static readonly (int Height, float Corner, float Lip)[] Sizes = [(108, 26, 9), (84, 20, 8), (76, 20, 6), (64, 15, 7), (54, 12, 7)];

    public static IEnumerable<Picture> Pictures =>
    [
        .. from colour in Colours from size in Sizes from picture in States($"button_{colour.Name}_{size.Height}", colour.Block, size) select picture,
        .. Small("button_close", Block.Red, 62, 62, Signs.Cross, 40),
        .. Small("button_plus", Block.Green, 54, 52, Signs.Plus, 50),
        new("button_battle", 414, 130, p => Battle(p, false)),
        new("button_battle_pressed", 414, 130, p => Battle(p, true)),
    ];

    private static IEnumerable<Picture> States(string name, Block block, (int Height, float Corner, float Lip) size)
    {
        const int width = 80;
        var (height, corner, lip) = size;
        // The borders grow with the corner and the lip so that both stay outside the middle. For
        // height 108 they are 50, 32, 28 and 39: 78 of the 80 columns, which leaves 2 in between.
        var borders = new Borders(50, (int)corner + 6, 28, (int)(corner + lip) + 4);
        // Grey buttons have no highlight, so they look disabled.
        yield return new Picture(name, width, height, p => block.Draw(p, 0, 0, width, height, corner, lip, block == Block.Grey ? 0 : 20), borders);
        yield return new Picture($"{name}_pressed", width, height, p => block.DrawPressed(p, 0, 0, width, height, corner, lip), borders);
    }

    /// <summary>A small button that always has the same sign.</summary>
    private static IEnumerable<Picture> Small(string name, Block block, float width, float height, Action<Painter> sign, float size)
    {
        const float corner = 17;
        yield return new Picture(name, width, height, p =>
        {
            block.Draw(p, 0, 0, width, height, corner, 6, glint: 7);
            p.Place(sign, width / 2, height / 2 - 3, size);
        });
        yield return new Picture($"{name}_pressed", width, height, p =>
        {
            block.DrawPressed(p, 0, 0, width, height, corner, 6);
            // The sign sits 4 lower than at rest, so it sinks together with the pressed block. On
            // the 62 high button it moves from 28 to 32.
            p.Place(sign, width / 2, height / 2 + 1, size);
        });
    }

    /// <summary>The most prominent button: orange with a gold rim.</summary>
    private static void Battle(Painter p, bool pressed)
    {
        const float width = 414, height = 130;
        p.Fill(Shapes.Round(0, 0, width, height, 36), Palette.Ink);
        p.Fill(Shapes.Round(5, 5, width - 10, height - 10, 32), Block.Gold.Lip);
        // The face is 6 shorter than the lip below it, so a strip of the lip stays visible at the
        // lower edge.
        p.Fill(Shapes.Round(5, 5, width - 10, height - 16, 32), Block.Gold.Face);
        p.Line($"M36 8H{width - 36}", "#FFF3B8", 4);
        if (pressed)
        {
            Block.Orange.DrawPressed(p, 12, 12, width - 24, height - 30, 26, 10);
            return;
        }

        Block.Orange.Draw(p, 12, 12, width - 24, height - 30, 26, 10);
        // The clip keeps the rays 4 away from the block's sides and 14 above its lower end, which
        // is its lip of 10 plus the same 4.
        using (p.Inside(Shapes.Round(16, 16, width - 32, height - 48, 22)))
            p.Rays(width / 2, height / 2 - 8, 300, 20, Palette.White, .11f, 4);
    }
}
