using System.Diagnostics.CodeAnalysis;
using System.Text;
using Engine;
using Logging;
using Newtonsoft.Json;

namespace Orvalis.Platform.Persistence;

/// <summary>Reads objects that ship with the game, as JSON in Base64. The encoding prevents accidental edits.</summary>
public static class JsonFileUtils
{
    /// <summary>Searches the content folder first, then the game's resources.</summary>
    public static bool TryLoadFromAllSources<T>(string filename, [NotNullWhen(true)] out T? content) =>
        TryLoadFromStreamingAssets(filename, out content) || TryLoadFromResources(filename, out content);

    /// <param name="filename">The path relative to the content folder, with its extension.</param>
    public static bool TryLoadFromStreamingAssets<T>(string filename, [NotNullWhen(true)] out T? content) =>
        TryReadAllText(Path.Combine(ContentFolder.Path, filename), out content);

    /// <param name="filename">The path relative to the resources. Its extension is ignored.</param>
    public static bool TryLoadFromResources<T>(string filename, [NotNullWhen(true)] out T? content) =>
        TryDeserializeEncodedJson(EngineHost.Current!.Resources.ReadText(Path.ChangeExtension(filename, null)), out content);

    public static bool TryReadAllText<T>(string path, [NotNullWhen(true)] out T? content) =>
        TryDeserializeEncodedJson(File.Exists(path) ? File.ReadAllText(path) : null, out content);

    /// <summary>Decodes an object. If that fails, logs the reason, unless the text is missing.</summary>
    public static bool TryDeserializeEncodedJson<T>(string? encodedJson, [NotNullWhen(true)] out T? content)
    {
        content = default;
        if (string.IsNullOrWhiteSpace(encodedJson))
            return false;
        try
        {
            // Some editors start a file with a byte order mark.
            content = JsonConvert.DeserializeObject<T>(Encoding.UTF8.GetString(Convert.FromBase64String(encodedJson)).TrimStart('\uFEFF'));
        }
        catch (Exception error) when (error is FormatException or JsonException)
        {
            Logger.LogError(nameof(JsonFileUtils), error.Message);
        }
        return content != null;
    }
}
