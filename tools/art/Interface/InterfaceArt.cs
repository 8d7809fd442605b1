using Taloran.Art.Atlases;
using Taloran.Art.Interface.Icons;
using Taloran.Art.Interface.Parts;
using Taloran.Art.Interface.People;
using Taloran.Art.Interface.Scenery;

namespace Taloran.Art.Interface;

/// <summary>Makes the pictures that menus and battle displays are built from.</summary>
public static class InterfaceArt
{
    // Twice the design size keeps large windows sharp.
    private const float Unit = 2;

    // Backdrops hold no fine lines, and the largest of them has to fit on one page.
    private const float BackdropUnit = 1.5f;

    public static void Make(string[] arguments)
    {
        Picture[] pictures =
        [
            .. Buttons.Pictures, .. Panels.Pictures, .. Ribbons.Pictures, .. Shell.Pictures, .. Bars.Pictures, .. Marks.Pictures, .. Shadows.Pictures,
            .. Frames.Pictures, .. CardPictures.Pictures, .. Figures.Pictures, .. Displays.Pictures, .. Honours.Pictures, .. Flags.Pictures, .. Castle.Pictures, Logo.Picture, .. IconPictures.Pictures,
        ];
        Write("interface", Unit, [.. Draw(pictures, Unit), .. Heroes.Sprites], arguments);
        Write("backdrops", BackdropUnit, Draw(Backdrops.Pictures, BackdropUnit), arguments);
        WindowIcon.Write();
    }

    private static Sprite[] Draw(IEnumerable<Picture> pictures, float unit) =>
        [.. pictures.AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism).Select(p => p.ToSprite(unit))];

    private static void Write(string name, float unit, Sprite[] sprites, string[] arguments)
    {
        ContactSheet.Write(name, sprites, unit);
        if (!arguments.Contains("sheet"))
            new Atlas(name, unit) { Trims = false }.Write(sprites);
    }
}
