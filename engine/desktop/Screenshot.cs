using System.Buffers.Binary;
using System.Runtime.InteropServices;

namespace Engine.Desktop;

public sealed class Screenshot
{
    private readonly int _width;
    private readonly Microsoft.Xna.Framework.Color[] _pixels;

    internal Screenshot(int width, Microsoft.Xna.Framework.Color[] pixels) => (_width, _pixels) = (width, pixels);

    /// <summary>The colour of a pixel. The origin is at the bottom left.</summary>
    public Color this[int x, int y]
    {
        get
        {
            var pixel = _pixels[(_pixels.Length / _width - 1 - y) * _width + x];
            return new Color(pixel.R / 255f, pixel.G / 255f, pixel.B / 255f, pixel.A / 255f);
        }
    }

    /// <summary>Returns the average difference to another screenshot of the same size, from 0 (identical) to 1 (one is black, the other white).</summary>
    public float DifferenceTo(Screenshot other)
    {
        var sum = 0L;
        for (var i = 0; i < _pixels.Length; i++)
            sum += Math.Abs(_pixels[i].R - other._pixels[i].R) + Math.Abs(_pixels[i].G - other._pixels[i].G) + Math.Abs(_pixels[i].B - other._pixels[i].B);
        return sum / (765f * _pixels.Length);
    }

    /// <summary>Encodes the screenshot as an uncompressed TGA file, which is easy for other programs to read.</summary>
    public byte[] EncodeToTGA()
    {
        const int Head = 18, TrueColor = 2, BitsOfPixel = 32;
        var height = _pixels.Length / _width;
        var file = new byte[Head + _pixels.Length * BitsOfPixel / 8];
        file[2] = TrueColor;
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(12), (short)_width);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(14), (short)height);
        file[16] = BitsOfPixel;
        var end = Head;
        for (var row = height - 1; row >= 0; row--)
        {
            foreach (var pixel in _pixels.AsSpan(row * _width, _width))
            {
                (file[end], file[end + 1], file[end + 2], file[end + 3]) = (pixel.B, pixel.G, pixel.R, pixel.A);
                end += 4;
            }
        }
        return file;
    }

    /// <summary>Saves the screenshot as a PNG file and creates the folder if necessary.</summary>
    public void Save(string path)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        Png.Write(path, _width, MemoryMarshal.AsBytes(_pixels.AsSpan()));
    }
}
