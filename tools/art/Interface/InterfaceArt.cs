using Taloran.Art.Atlases;
using Taloran.Art.Interface.Parts;

namespace Taloran.Art.Interface;

/// <summary>Makes the pictures that menus and battle displays are built from.</summary>
public static class InterfaceArt
{
    // Twice the design size keeps large windows sharp.
    private const float Unit = 2;

    public static void Make(string[] arguments)
    {
        Picture[] pictures = [.. Buttons.Pictures, .. Panels.Pictures, .. IconPictures.All];
        var sprites = pictures.Select(p => p.ToSprite(Unit)).ToList();
        ContactSheet.Write("interface", sprites, Unit);
        if (!arguments.Contains("sheet"))
            Atlas.Write("interface", Unit, sprites, trim: false);
    }
}
