namespace Taloran;

/// <summary>Writes files beside the old ones and then puts them in their place: a game that shows these meanwhile keeps what it has open.</summary>
internal static class WholeFile
{
    public static void Write(string path, Action<Stream> write)
    {
        var neighbour = path + ".new";
        try
        {
            using (var file = File.Create(neighbour))
                write(file);
            File.Move(neighbour, path, overwrite: true);
        }
        finally
        {
            File.Delete(neighbour);
        }
    }

    public static void Write(string path, string text) => Write(path, file => file.Write(System.Text.Encoding.UTF8.GetBytes(text)));
}
