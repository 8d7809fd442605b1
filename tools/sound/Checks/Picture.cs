using System.Buffers.Binary;
using System.IO.Compression;
using Taloran.Sound.Dsp;

namespace Taloran.Sound.Checks;

/// <summary>A spectrogram, so that a sound can be judged without hearing it: time runs right, pitch up, brighter is louder.</summary>
internal static class Picture
{
    private const int Height = 480, Curve = 100, Size = 8192;
    private const double Lowest = 40, Highest = 16000;

    /// <summary>Writes a spectrogram with the loudness below it, from -40 to -10 LUFS, and a line every ten seconds.</summary>
    public static void Draw(string path, float[][] sound, int width = 1600)
    {
        var length = sound[0].Length;
        float[] middle = [.. Enumerable.Range(0, length).Select(i => sound.Average(channel => channel[i]))];
        var pixels = new byte[(Height + Curve) * (width + 1)];
        var loudness = Loudness.Over(sound);
        for (var x = 0; x < width; x++)
        {
            var spectrum = Spectrum.At(middle, (int)((long)length * x / width), Size);
            for (var y = 0; y < Height; y++)
            {
                double Band(double row) => Lowest * Math.Pow(Highest / Lowest, row / Height) * Size / Signal.Rate;
                int from = (int)Band(Height - 1 - y), to = Math.Max(from + 1, (int)Band(Height - y));
                var power = 10 * Math.Log10(spectrum[from..to].Max() + 1e-12);
                // High tones are weaker by nature; lifting them shows the whole register.
                var lifted = power + 3 * Math.Log2((from + 1.0) * Signal.Rate / Size / 200);
                pixels[y * (width + 1) + x + 1] = (byte)Math.Clamp((lifted + 85) * 4, 0, 255);
            }
            var level = loudness[(int)((long)loudness.Length * x / width)];
            var top = Height + Curve - (int)Math.Clamp((level + 40) / 30 * Curve, 0, Curve);
            for (var y = top; y < Height + Curve; y++)
                pixels[y * (width + 1) + x + 1] = 160;
        }
        for (var second = 10; second < length / Signal.Rate; second += 10)
            for (var y = Height; y < Height + Curve; y++)
                pixels[y * (width + 1) + 1 + (int)((long)second * Signal.Rate * width / length)] = 255;
        WritePng(path, width, Height + Curve, pixels);
    }

    private static void WritePng(string path, int width, int height, byte[] rows)
    {
        using var file = new MemoryStream();
        file.Write([0x89, (byte)'P', (byte)'N', (byte)'G', 13, 10, 26, 10]);
        var header = new byte[13];
        BinaryPrimitives.WriteInt32BigEndian(header, width);
        BinaryPrimitives.WriteInt32BigEndian(header.AsSpan(4), height);
        header[8] = 8;
        Chunk("IHDR"u8, header);
        var packed = new MemoryStream();
        using (var zip = new ZLibStream(packed, CompressionLevel.Fastest, leaveOpen: true))
            zip.Write(rows);
        Chunk("IDAT"u8, packed.ToArray());
        Chunk("IEND"u8, []);
        WholeFile.Write(path, file.WriteTo);

        void Chunk(ReadOnlySpan<byte> name, byte[] data)
        {
            byte[] body = [.. name, .. data];
            Span<byte> number = stackalloc byte[4];
            BinaryPrimitives.WriteInt32BigEndian(number, data.Length);
            file.Write(number);
            file.Write(body);
            BinaryPrimitives.WriteUInt32BigEndian(number, Checksum(body));
            file.Write(number);
        }
    }

    private static uint Checksum(byte[] data)
    {
        var sum = uint.MaxValue;
        foreach (var value in data)
        {
            sum ^= value;
            for (var bit = 0; bit < 8; bit++)
                sum = (sum >> 1) ^ (0xedb88320 & (0 - (sum & 1)));
        }
        return ~sum;
    }
}
