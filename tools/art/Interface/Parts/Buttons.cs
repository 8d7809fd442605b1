using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Icons;

namespace Taloran.Art.Interface.Parts;

/// <summary>Everything that is pressed, at rest and pressed.</summary>
public static class Buttons
{
    private static readonly (string Name, Block Block)[] Colours =
    [
        ("green", Block.Green), ("orange", Block.Orange), ("blue", Block.Blue), ("red", Block.Red), ("gold", Block.Gold),
        ("purple", Block.Purple), ("wood", Block.Wood), ("parchment", Block.Parchment), ("grey", Block.Grey),
    ];

    // Height, corner and lip; 76 is for an icon alone, 108 for an icon above its label.
    private static readonly (int Height, float Corner, float Lip)[] Sizes = [(108, 26, 9), (84, 20, 8), (76, 20, 6), (64, 15, 7), (54, 12, 7)];

    public static IEnumerable<Picture> Pictures =>
    [
        .. from colour in Colours from size in Sizes from picture in States($"button_{colour.Name}_{size.Height}", colour.Block, size) select picture,
        new("button_close", 62, 62, p => Close(p, false)),
        new("button_close_pressed", 62, 62, p => Close(p, true)),
    ];

    private static IEnumerable<Picture> States(string name, Block block, (int Height, float Corner, float Lip) size)
    {
        const int width = 80;
        var (height, corner, lip) = size;
        var cuts = new Cuts(50, (int)corner + 6, 28, (int)(corner + lip) + 4);
        // What cannot be used now has no glint.
        yield return new Picture(name, width, height, p => block.Draw(p, 0, 0, width, height, corner, lip, block != Block.Grey), cuts);
        yield return new Picture($"{name}_pressed", width, height, p => block.DrawPressed(p, 0, 0, width, height, corner, lip), cuts);
    }

    private static void Close(Painter p, bool pressed)
    {
        if (pressed)
            Block.Red.DrawPressed(p, 0, 0, 62, 62, 18, 6);
        else
            Block.Red.Draw(p, 0, 0, 62, 62, 18, 6);
        using (p.At(31, pressed ? 32 : 28, .36f))
            Signs.Cross(p);
    }
}
