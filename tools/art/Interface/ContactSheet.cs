/*
 * Lays out sprites in labelled rows on square pages and saves each page as a numbered PNG. Write
 * first assigns a page and a rectangle to every sprite, then draws page by page through Stretch,
 * which cuts a sprite into a grid of nine cells. Sizes are divided by unit, the number of sprite
 * pixels per sheet pixel.
 */
using SkiaSharp;
using Taloran.Art.Atlases;

namespace Taloran.Art.Interface;

/// <summary>Draws overviews that show sprites side by side at their design size. Those with borders are stretched.</summary>
public static class ContactSheet
{
    private const int Size = 1100;
    private const int Gap = 14;
    private const int Label = 15;

    public static void Write(string name, IEnumerable<Sprite> sprites, float unit)
    {
        using var face = SKTypeface.FromFile(Path.Combine(Folders.Content, "..", "fonts", "TaloranRound-Medium.ttf"));
        using var font = new SKFont(face, 12);
        using var ink = new SKPaint { Color = new SKColor(0xFF24382A), IsAntialias = true };

        // Without this, pages from a longer earlier run would remain beside the new ones.
        foreach (var old in Directory.GetFiles(Folders.Pictures, $"{name}-*.png"))
            File.Delete(old);
        // Starting with one empty page means that a blank sheet is written even when there are no
        // sprites.
        var pages = new List<List<(Sprite Sprite, SKRect Place)>> { new() };
        float x = Gap, y = Gap, row = 0;
        foreach (var sprite in sprites)
        {
            var size = new SKSize(sprite.Pixels.Width / unit, sprite.Pixels.Height / unit);
            if (sprite.Borders is { } borders)
                size = new SKSize(size.Width * 1.5f, borders.Top > 0 ? size.Height * 1.25f : size.Height);
            // A long name reserves room for its label, but the sprite itself keeps its own width.
            var width = MathF.Max(size.Width, font.MeasureText(sprite.Name));
            // After a row 80 high at y = 14, the next starts at 14 + 80 + 15 + 14 = 123.
            if (x + width + Gap > Size)
                (x, y, row) = (Gap, y + row + Label + Gap, 0);
            // This follows the row break because that changes y. The count check keeps a sprite
            // that is too tall from leaving an empty page before it.
            if (y + size.Height + Label > Size && pages[^1].Count > 0)
            {
                pages.Add([]);
                (x, y, row) = (Gap, Gap, 0);
            }

            pages[^1].Add((sprite, SKRect.Create(x, y, size.Width, size.Height)));
            x += width + Gap;
            row = MathF.Max(row, size.Height);
        }

        for (var page = 0; page < pages.Count; page++)
        {
            using var sheet = Sprite.NewBitmap(Size, Size);
            using var canvas = new SKCanvas(sheet);
            canvas.Clear(new SKColor(0xFF9CBB9E));
            foreach (var (sprite, place) in pages[page])
            {
                Stretch(canvas, sprite, place, unit);
                canvas.DrawText(sprite.Name, place.Left, place.Bottom + Label - 3, SKTextAlign.Left, font, ink);
            }

            using var data = sheet.Encode(SKEncodedImageFormat.Png, 90);
            AtomicFile.Write(Path.Combine(Folders.Pictures, $"{name}-{page}.png"), data.SaveTo);
        }
    }

    /// <summary>Draws a sprite into a rectangle as the game does: the borders keep their size, and the middle is stretched.</summary>
    public static void Stretch(SKCanvas canvas, Sprite sprite, SKRect place, float unit)
    {
        using var image = SKImage.FromBitmap(sprite.Pixels);
        var smooth = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
        var borders = sprite.Borders ?? default;
        // With a sprite 60 wide, borders of 20, unit 2 and a place 45 wide from 0, the columns 0,
        // 20, 40, 60 land on 0, 10, 35, 45. Without borders the outer cells are empty and the
        // middle one covers everything. The place must have room for both borders, or the inner
        // edges cross.
        float[] columns = [0, borders.Left, sprite.Pixels.Width - borders.Right, sprite.Pixels.Width];
        float[] rows = [0, borders.Top, sprite.Pixels.Height - borders.Bottom, sprite.Pixels.Height];
        float[] lefts = [place.Left, place.Left + borders.Left / unit, place.Right - borders.Right / unit, place.Right];
        float[] tops = [place.Top, place.Top + borders.Top / unit, place.Bottom - borders.Bottom / unit, place.Bottom];
        for (var column = 0; column < 3; column++)
            for (var row = 0; row < 3; row++)
                canvas.DrawImage(
                    image,
                    new SKRect(columns[column], rows[row], columns[column + 1], rows[row + 1]),
                    new SKRect(lefts[column], tops[row], lefts[column + 1], tops[row + 1]),
                    smooth);
    }
}
