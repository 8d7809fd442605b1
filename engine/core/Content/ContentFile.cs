/*
 * Loads a content file as text under a path relative to the content folder, with '/' on all
 * platforms, and turns read failures into a ContentException that names the file.
 */
namespace Engine.Content;

/// <summary>The relative path of a content file and its text.</summary>
internal readonly record struct ContentFile(string Name, string Text)
{
    public static ContentFile Load(string folder, string path)
    {
        var name = Path.GetRelativePath(folder, path).Replace('\\', '/');
        try
        {
            var text = File.ReadAllText(path);
            return text.IndexOf('\uFFFD') is >= 0 and var invalid
                ? throw new ContentException($"{name}:{text.AsSpan(0, invalid).Count('\n') + 1}: a character cannot be read; save the file as UTF-8.")
                : new ContentFile(name, text);
        }
        catch (FileNotFoundException error)
        {
            var others = Directory.EnumerateFiles(Path.GetDirectoryName(path)!).Select(Path.GetFileName);
            throw new ContentException($"{name}: the file is missing{Spelling.Suggest(Path.GetFileName(path), others!)}", error);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            throw new ContentException($"{name}: {error.Message}", error);
        }
    }
}
