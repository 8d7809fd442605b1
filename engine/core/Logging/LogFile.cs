using System.Text;

namespace Logging;

/// <summary>
/// Log rotation: keeps a log from filling the disk. When the program first writes to the log, and whenever the file is full, the
/// existing file is renamed to end in .old and a new one is started.
/// </summary>
/// <param name="maxBytes">The size at which the file is full.</param>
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
            // Code that reports an error must not fail because of the log, for example when the disk is full.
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
        // Allows another window of the game to rename this file on Windows. Otherwise, that window would have no log.
        // The stream has no buffer of its own, because closing it on a full disk would try to write the buffer again, and throw.
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write, Share = FileShare.Read | FileShare.Delete, BufferSize = 0 };
        _writer = new StreamWriter(path, options) { AutoFlush = true };
    }
}
