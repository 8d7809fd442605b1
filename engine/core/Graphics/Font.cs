using System.Numerics;

namespace Engine.Graphics;

/// <summary>
/// A typeface read from a file: widths, kerning and outlines. All lengths are parts of the letter size, so that text is
/// measured the same with and without a window.
/// </summary>
public sealed class Font
{
    /// <summary>How far the line's top lies above the letters' foot; the line is one letter size high.</summary>
    public const float Ascent = 0.84f;

    private readonly float _unit;
    private readonly CharacterTable _characters;
    private readonly IOutlines _outlines;
    private readonly float[] _advances;
    private readonly KerningTable? _kerning;

    /// <param name="kerning">Whether neighbours move closer as the font says.</param>
    public Font(string name, byte[] data, bool kerning = true)
    {
        Name = name;
        var file = new FontFile(data);
        var glyphCount = file.U16(file["maxp"] + 4);
        _unit = 1f / file.U16(file["head"] + 18);
        _characters = new CharacterTable(data, file["cmap"]);
        _outlines = file.Find("glyf") != null ? new TrueTypeOutlines(file) : new CffOutlines(file);
        _advances = new float[glyphCount];
        var known = file.U16(file["hhea"] + 34);
        for (var i = 0; i < glyphCount; i++)
            _advances[i] = file.U16(file["hmtx"] + 4 * Math.Min(i, known - 1)) * _unit;
        if (kerning && file.Find("GPOS") is { } positions)
            _kerning = new KerningTable(data, positions, glyphCount, _unit);
    }

    public string Name { get; }

    /// <summary>The glyph for a character, or the font's sign for missing ones.</summary>
    public ushort Glyph(int character) => _characters.Find(character);

    public float Advance(ushort glyph) => _advances[glyph];

    /// <summary>How much closer or further two neighbours stand than their widths say.</summary>
    public float Kerning(ushort left, ushort right) => _kerning?.Between(left, right) ?? 0;

    /// <summary>Appends the glyph's contours as short lines, y upwards, fine enough for a letter size in pixels.</summary>
    public void CollectOutline(ushort glyph, float size, List<(Vector2 From, Vector2 To)> lines) => _outlines.Draw(glyph, new Outline(_unit * size, lines));
}
