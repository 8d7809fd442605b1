using Engine.Content;
using Newtonsoft.Json;

namespace Engine.Audio;

/// <summary>A sound by its name: one file, or several of which another is heard each time.</summary>
public sealed class AudioClip : DataAsset
{
    private float _length;

    public required IReadOnlyList<string> Files { get; init; }

    public float Volume { get; init; } = 1;

    /// <summary>The seconds that must pass before the clip may start again; a request that comes sooner is left out.</summary>
    public float Gap { get; init; }

    /// <summary>The length in seconds.</summary>
    public float Length => _length > 0 ? _length : _length = SoundFile.ReadLength(Files[0]);

    /// <summary>Reads the list of all sounds in a folder; none when there is no such list.</summary>
    public static IEnumerable<AudioClip> LoadAll(string folder)
    {
        var path = Path.Combine(folder, "sounds.json");
        if (!File.Exists(path))
            return [];
        var list = JsonConvert.DeserializeObject<Sounds>(File.ReadAllText(path)) ?? throw new InvalidDataException($"{path} is empty.");
        return list.Clips.Concat(list.Music).Select(entry => new AudioClip
        {
            Name = entry.Key,
            Files = [.. (entry.Value.Files ?? [entry.Value.File!]).Select(file => Path.Combine(folder, file))],
            Volume = entry.Value.Volume,
            Gap = entry.Value.Gap,
        });
    }

    private sealed record Sounds(Dictionary<string, Entry> Clips, Dictionary<string, Entry> Music);

    private sealed record Entry(string? File, string[]? Files, float Volume, float Gap);
}
