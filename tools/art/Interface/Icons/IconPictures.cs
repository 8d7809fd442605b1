/*
 * Pairs icon names with the drawing methods of the neighbouring classes and fixes the size of each
 * image. Reading Pictures builds a new list that passes the drawings on as delegates. Icons turns
 * a shown size into a square image and a scale: the drawings are about 100 wide, so size / 100
 * brings them to the shown size. A coin at 84 thus gets a scale of .84 in an image 100.8 wide.
 */
using Taloran.Art.Interface.Drawing;

namespace Taloran.Art.Interface.Icons;

/// <summary>The names of the icons, and the approximate sizes at which they are shown.</summary>
public static class IconPictures
{
    /// <summary>
    /// Cards and tiers bypass Icons because their images are not square. A tier image is 16 * tier
    /// + 14 wide, so 30, 46 or 62, and Signs.Tier repeats that formula for its plate; change both
    /// together. A card, drawn 46 by 66, shrinks at .7 to about 32 by 46 within its 38 by 52.
    /// </summary>
    public static IEnumerable<Picture> Pictures =>
    [
        .. Icons(84, ("coin", Treasures.Coin), ("gem", Treasures.Gem), ("experience", Treasures.Experience), ("trophy", Treasures.Trophy), ("crown", Treasures.Crown)),
        .. Icons(88, ("home", Places.Home), ("army", Places.Army), ("store", Places.Store)),
        .. Icons(72, ("food", Treasures.Food), ("coins", Treasures.Coins), ("cards", Treasures.Cards), ("practice", Places.Practice), ("ranking", Places.Ranking)),
        .. Icons(56, ("settings", Tools.Settings), ("news", Tools.News), ("music", Tools.Music), ("sound", Tools.Sound), ("mail", Tools.Mail)),
        .. Icons(56, ("message", Tools.Message), ("rally", Tools.Rally), ("surrender", Tools.Surrender), ("pencil", Tools.Pencil)),
        .. Icons(56, ("music_off", Tools.Off(Tools.Music)), ("sound_off", Tools.Off(Tools.Sound)), ("account", Tools.Account), ("link", Tools.Link)),
        .. Icons(70, ("lock", Tools.Lock), ("lock_steel", Tools.SteelLock)),
        .. Icons(56, ("health", Attributes.Health), ("speed", Attributes.Speed), ("damage", Attributes.Damage), ("area", Attributes.Area), ("range", Attributes.Range)),
        .. Icons(56, ("clock", Attributes.Clock), ("units", Attributes.Units), ("target", Attributes.Target), ("special", Attributes.Special)),
        .. Icons(48, ("plus", Signs.Plus), ("and", Signs.And), ("cross", Signs.Cross), ("check", Signs.Check), ("info", Signs.Info), ("question", Signs.Question)),
        .. Icons(48, ("forward", Signs.Forward), ("back", Signs.Back), ("rise", Signs.Rise), ("fall", Signs.Fall), ("connection", Signs.Connection)),
        .. from rarity in Rarity.All select Picture.Centred($"icon_card_{rarity.Name}", 38, 52, p => Treasures.Card(p, rarity), .7f),
        .. from tier in Enumerable.Range(1, 3) select Picture.Centred($"icon_tier_{tier}", 16 * tier + 14, 28, p => Signs.Tier(p, tier)),
        Picture.Centred("piggy_bank", 180, 180, Treasures.Pig),
        Picture.Centred("icon_swords", 200, 170, Places.Swords, 1.5f),
    ];

    // Images are 20% larger than their icons, which leaves room for outlines, flags and plumes.
    private static IEnumerable<Picture> Icons(float size, params (string Name, Action<Painter> Draw)[] icons) =>
        icons.Select(i => Picture.Centred($"icon_{i.Name}", size * 1.2f, size * 1.2f, i.Draw, size / 100));
}
