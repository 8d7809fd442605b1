using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Icons;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>The logo with the name of the game.</summary>
public static class Logo
{
    private const int Width = 620;
    private const int Height = 270;

    public static Picture Picture => new("logo", Width, Height, p =>
    {
        // Cuts the swords off behind the letters. Otherwise, the pommels would stick out below them.
        using (p.Inside(Box(0, 0, Width, 180)))
        using (p.At(Width / 2, 112, 3.5f))
        using (p.ThinLines(.55f))
            Places.Swords(p);
        p.Place(Treasures.Crown, Width / 2, 82, 100);

        // The further a letter is from the centre, the lower it is, as on an arch.
        const string name = "TALORAN";
        var letters = string.Concat(name.Select((letter, i) =>
        {
            var from = i - (name.Length - 1) / 2f;
            return Painter.GetTextOutline($"{letter}", Width / 2 + from * 82, 180 + from * from * 2.4f, 118);
        }));
        using (p.At(0, 11))
            p.Line(letters, Ink, 30);
        p.Line(letters, Ink, 30);
        p.Line(letters, "#C8871B", 15);
        p.FillGradient(letters, 138, 232, (0, White), (.45f, White), (.5f, "#FFE27A"), (1, "#FFB82E"));
    });
}
