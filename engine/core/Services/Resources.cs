namespace Engine.Services;

/// <summary>A folder with files that come with the program and are not processed by the engine.</summary>
public sealed class Resources(string folder)
{
    /// <summary>Returns the text of a file, or null if there is none. The path does not include the file extension, as in "texts/credits".</summary>
    public string? ReadText(string path) => Find(path) is { } file ? File.ReadAllText(file) : null;

    private string? Find(string path)
    {
        var directory = Path.GetDirectoryName(Path.Combine(folder, path))!;
        return Directory.Exists(directory)
            ? Directory.EnumerateFiles(directory, Path.GetFileName(path) + ".*").Order(StringComparer.Ordinal).FirstOrDefault()
            : null;
    }
}
