using Engine.Content;

namespace Engine.Audio;

/// <summary>A named sound. If it has several files, one of them is picked at random each time it plays.</summary>
public sealed class AudioClip : DataAsset
{
    private float _length;

    public required IReadOnlyList<string> Files { get; init; }

    public float Volume { get; init; } = 1;

    /// <summary>The minimum time in seconds before <see cref="AudioSource.PlayOnce"/> can play the clip again. Earlier calls are ignored.</summary>
    public float Gap { get; init; }

    /// <summary>The length of the first file in seconds, or 0 if there are no files.</summary>
    public float Length => _length > 0 || Files.Count == 0 ? _length : _length = SoundFile.ReadLength(Files[0]);

    /// <summary>Reads the list of sounds in a folder. The result is empty if there is no list.</summary>
    /// <param name="warnings">Receives a message for each file that is missing or has an unsupported format. A clip with no playable files is silent.</param>
    public static IEnumerable<AudioClip> LoadAll(string folder, ICollection<string>? warnings = null)
    {
        var path = Path.Combine(folder, "sounds.json");
        if (!File.Exists(path))
            yield break;
        var list = new ContentReader([]).ReadRecord<Sounds>(ContentFile.Load(Path.GetDirectoryName(folder)!, path)).Value;
        foreach (var (name, entry) in list.Clips.Concat(list.Music))
        {
            var files = (entry.Files ?? [entry.File ?? $"{name}.wav"]).ToLookup(file => SoundFile.IsPlayable(Path.Combine(folder, file)));
            foreach (var missing in files[false])
            {
                var substitute = files[true].Any() ? "the other files stand" : "silence stands";
                warnings?.Add($"sound/sounds.json: '{name}': there is no '{missing}' in mono or stereo, as OGG or 16-bit WAV; {substitute} in for it.");
            }
            yield return new AudioClip
            {
                Name = name,
                Files = [.. files[true].Select(file => Path.Combine(folder, file))],
                Volume = entry.Volume,
                Gap = entry.Gap,
            };
        }
    }

    private sealed record Sounds(Dictionary<string, Entry> Clips, Dictionary<string, Entry> Music);

    private sealed record Entry(string? File = null, string[]? Files = null, [AuthoredRange(0, 1)] float Volume = 1, [AuthoredRange(0, 60)] float Gap = 0);
}
