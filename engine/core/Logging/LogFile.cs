using System.Text;

namespace Logging;

/// <summary>Log rotation, so that a log cannot fill the disk: a new or full one takes the place of the one before, which then ends in .old.</summary>
/// <param name="path">Where it lies.</param>
/// <param name="maxBytes">How many bytes make it full.</param>
public sealed class LogFile(string path, long maxBytes = 4 * 1024 * 1024) : TextWriter
{
    private StreamWriter? _writer;

    public override Encoding Encoding => Encoding.UTF8;

    public override void Write(char value) => Write(value.ToString());

    public override void Write(char[] buffer, int index, int count) => Write(new string(buffer, index, count));

    public override void WriteLine(string? value) => Write(value + NewLine);

    public override void Write(string? value)
    {
        try
        {
            if (_writer == null || _writer.BaseStream.Length >= maxBytes)
                StartFile();
            _writer!.Write(value);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Whoever reports a fault must not fail for it, such as when the disk is full.
        }
    }

    protected override void Dispose(bool disposing)
    {
        if (disposing)
            _writer?.Dispose();
        base.Dispose(disposing);
    }

    private void StartFile()
    {
        _writer?.Dispose();
        _writer = null;
        if (File.Exists(path))
            File.Move(path, path + ".old", overwrite: true);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        // File sharing: on Windows a second window could otherwise not put this log aside, and would have none.
        // Without a buffer of the stream's own, which would fail once more when it is closed on a full disk.
        _writer = new StreamWriter(path, new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write, Share = FileShare.Read | FileShare.Delete, BufferSize = 0 }) { AutoFlush = true };
    }
}
