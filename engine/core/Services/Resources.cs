namespace Engine.Services;

/// <summary>Files that come with the program and are read as they are, by their path below one folder.</summary>
public sealed class Resources(string folder)
{
    /// <summary>The text of a file, given without its ending, such as "texts/credits"; null when there is none.</summary>
    public string? ReadText(string path) => Find(path) is { } file ? File.ReadAllText(file) : null;

    private string? Find(string path)
    {
        var directory = Path.GetDirectoryName(Path.Combine(folder, path))!;
        return Directory.Exists(directory) ? Directory.EnumerateFiles(directory, Path.GetFileName(path) + ".*").Order(StringComparer.Ordinal).FirstOrDefault() : null;
    }
}
