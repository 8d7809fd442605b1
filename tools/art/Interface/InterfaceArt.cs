using Taloran.Art.Atlases;
using Taloran.Art.Interface.Icons;
using Taloran.Art.Interface.Parts;
using Taloran.Art.Interface.People;
using Taloran.Art.Interface.Scenery;

namespace Taloran.Art.Interface;

/// <summary>Generates the images of the menus and the battle's HUD.</summary>
public static class InterfaceArt
{
    // Twice the design size, which keeps large windows sharp.
    private const float Unit = 2;

    // Backdrops have no fine lines. At this size, the largest are just under 2048 pixels wide.
    private const float BackdropUnit = 1.5f;

    // At this size, four chests fill a page.
    private const float ChestUnit = 1.25f;

    // The width and height of a page in pixels. With small pages, screens load few images that they do not show.
    private const int PageSize = 1024;

    /// <summary>The atlases, and the sprites in each.</summary>
    private static readonly Dictionary<string, Func<IEnumerable<Sprite>>> Families = new()
    {
        ["buttons"] = () => Draw(Buttons.Pictures),
        ["panels"] = () => Draw([.. Panels.Pictures, .. Ribbons.Pictures, .. Bars.Pictures, .. Marks.Pictures, .. Shadows.Pictures]),
        ["shell"] = () => Draw([.. Shell.Pictures, .. Castle.Pictures, Logo.Picture]),
        ["cards"] = () => Draw([.. Frames.Pictures, .. CardPictures.Pictures]),
        ["icons"] = () => Draw(IconPictures.Pictures),
        ["treasures"] = () => Draw([.. Chest.Pictures, .. Pack.Pictures]),
        ["chests"] = () => Draw(Chest.LargePictures, ChestUnit),
        ["people"] = () => [.. Draw(Figures.Pictures), .. Heroes.Sprites],
        ["honours"] = () => Draw([.. Honours.Pictures, .. Flags.Pictures]),
        ["displays"] = () => Draw(Displays.Pictures),
        ["backdrops"] = () => Draw(Backdrops.Pictures, BackdropUnit),
    };

    /// <param name="arguments">The names of atlases. Without names, generates all. With "sheet", only draws overviews.</param>
    public static void Generate(string[] arguments)
    {
        var names = Names.Require(arguments, [.. Families.Keys, "sheet"]).Except(["sheet"]).ToArray();
        foreach (var name in names.Length > 0 ? names : [.. Families.Keys])
        {
            var unit = name switch { "backdrops" => BackdropUnit, "chests" => ChestUnit, _ => Unit };
            var sprites = Families[name]().ToArray();
            ContactSheet.Write(name, sprites, unit);
            if (!arguments.Contains("sheet"))
                new Atlas(name, unit) { TrimsBorders = false, PageSize = PageSize }.Write(sprites);
        }

        if (arguments.Length == 0)
            WindowIcon.Write();
    }

    private static Sprite[] Draw(IEnumerable<Picture> pictures, float unit = Unit) =>
        [.. pictures.AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism).Select(p => p.ToSprite(unit))];
}
