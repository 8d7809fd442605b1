/*
 * Holds the shared materials that shapes refer to and that Drawing turns into colours. Each paint
 * lists its base, shade and light tones in that order, then optionally the strength of its glint
 * and glow. A single paint converts to a material that looks the same for both sides; only the
 * three team materials are built from two. Refer to these fields instead of creating equal
 * materials, because MaterialOverrides finds its entries by reference and would not match a copy.
 */
namespace Taloran.Art.Battle.Rendering;

/// <summary>The usual materials of models on the battlefield.</summary>
public static class Palette
{
    /// <summary>
    /// The home paint comes first, the visitor's second. Drawing compares against this material to
    /// keep it free of cover; TeamLight and TeamDark get no such exemption.
    /// </summary>
    public static readonly Material Team = new(Paint.Of("#2E7BD6", "#1B4C8C", "#7DBBFF", .25f), Paint.Of("#D9442F", "#8C2416", "#FF9076", .25f));
    public static readonly Material TeamLight = new(Paint.Of("#7DBBFF", "#3F86D0", "#CFE6FF"), Paint.Of("#FF9076", "#C9513C", "#FFD0C0"));
    public static readonly Material TeamDark = new(Paint.Of("#1F5AA6", "#143A6E", "#4B8FE0"), Paint.Of("#A82E1D", "#6E1A0F", "#E06248"));

    public static readonly Material Skin = Paint.Of("#FBCB9F", "#EDA878", "#FFE6CA");
    /// <summary>
    /// With three equal tones, light and shade do not alter the hue; only the sample's overall tone
    /// still darkens it.
    /// </summary>
    public static readonly Material Eye = Paint.Of("#2B1D1A", "#2B1D1A", "#2B1D1A");
    public static readonly Material White = Paint.Of("#FFFFFF", "#D8D0D8", "#FFFFFF");
    public static readonly Material Cream = Paint.Of("#F8E9CC", "#C9A982", "#FFFBEF");
    public static readonly Material Wool = Paint.Of("#FFF7E8", "#CDB8B4", "#FFFFFF");
    public static readonly Material Leather = Paint.Of("#9A6238", "#613820", "#C98F5C");
    public static readonly Material DarkLeather = Paint.Of("#6E4428", "#432616", "#97653F");
    public static readonly Material Horse = Paint.Of("#B87443", "#74432A", "#DDA06C");
    public static readonly Material Mane = Paint.Of("#5A3524", "#38201A", "#86563C");

    public static readonly Material Steel = Paint.Of("#C4CDD9", "#78839A", "#F7FBFF", .9f);
    public static readonly Material Iron = Paint.Of("#828C9E", "#4C5568", "#B9C4D4", .6f);
    public static readonly Material Gold = Paint.Of("#FFC93C", "#DB9424", "#FFF0A6", .8f);
    public static readonly Material Coin = Paint.Of("#FFD24A", "#F5A623", "#FFF0A6", .5f, .6f);
    public static readonly Material Bomb = Paint.Of("#3B3A4C", "#1E1C2A", "#6B6A86", 1);
    /// <summary>
    /// A glow of 1 replaces the lit colour, including any highlight, with the base tone. Seams are
    /// drawn afterwards and still show.
    /// </summary>
    public static readonly Material Spark = Paint.Of("#FFE36B", "#FF9A2E", "#FFFFFF", 0, 1);

    public static readonly Material Wood = Paint.Of("#C08448", "#7C4A28", "#E9B273");
    public static readonly Material DarkWood = Paint.Of("#8A5A33", "#5F3B20", "#B57E4D");
    public static readonly Material Rope = Paint.Of("#E2C68C", "#A98850", "#FBE8BC");
    public static readonly Material Hay = Paint.Of("#F0CB62", "#BD8B35", "#FFEBA3");
    public static readonly Material Stone = Paint.Of("#B9B2A6", "#8D867B", "#E2DDD2");
    public static readonly Material DarkStone = Paint.Of("#8D867B", "#5F5A55", "#B0A99D");
    public static readonly Material Wall = Paint.Of("#E3D6BE", "#A8957C", "#FBF2DF");
    public static readonly Material DarkWall = Paint.Of("#C8B79B", "#8B7860", "#E8DABF");
    public static readonly Material Opening = Paint.Of("#3A2620", "#241614", "#5A4038");
    public static readonly Material Window = Paint.Of("#FFE08A", "#F2A13A", "#FFF7D0", 0, .6f);

    public static readonly Material Earth = Paint.Of("#C9A467", "#8E6B3F", "#E8CF9A");
    public static readonly Material Grass = Paint.Of("#8CBF4D", "#5E8E31", "#B5DD72");
    public static readonly Material Leaf = Paint.Of("#6DAA3C", "#3F7A2E", "#A7D65C");
    public static readonly Material Needle = Paint.Of("#4E9A4A", "#2C6B3C", "#86C765");
    /// <summary>
    /// Has the tones of the visitor's team paint but is a material of its own, so it stays red for
    /// both sides.
    /// </summary>
    public static readonly Material Apple = Paint.Of("#D9442F", "#8C2416", "#FF9076", .25f);
    public static readonly Material Pumpkin = Paint.Of("#F58B22", "#B0500F", "#FFC070");
    public static readonly Material Smoke = Paint.Of("#6A625E", "#45403E", "#938A84");
    public static readonly Material Fire = Paint.Of("#FF9A2E", "#E8502A", "#FFE36B", 0, .7f);
    public static readonly Material Ember = Paint.Of("#FFE36B", "#FFB23C", "#FFFFFF", 0, 1);
}
