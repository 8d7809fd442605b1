using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;
using Taloran.Sound.Effects;

namespace Taloran.Sound;

/// <summary>A clip or piece of music: its file or files, its volume, and the seconds before it can start again.</summary>
internal sealed record SoundEntry(string? File, string[]? Files, double Volume, double? Gap = null);

/// <summary>The index of all sounds, which the game loads.</summary>
internal sealed class SoundIndex
{
    private const double MusicVolume = 0.45, EffectVolume = 1;

    private static readonly JsonSerializerSettings Format = new()
    {
        ContractResolver = new CamelCasePropertyNamesContractResolver(),
        NullValueHandling = NullValueHandling.Ignore,
    };

    public SortedDictionary<string, SoundEntry> Clips { get; init; } = new(StringComparer.Ordinal);

    public SortedDictionary<string, SoundEntry> Music { get; init; } = new(StringComparer.Ordinal)
    {
        ["MainMenuBackgroundMusic"] = new("menu.ogg", null, MusicVolume),
        ["BattleBackgroundMusic"] = new("battle.ogg", null, MusicVolume),
    };

    public static SoundIndex Read(string path) => JsonConvert.DeserializeObject<SoundIndex>(File.ReadAllText(path), Format)!;

    public void Add(Effect effect, string[] files) =>
        Clips[effect.Clip] = files.Length == 1 ? new(files[0], null, EffectVolume, effect.Gap) : new(null, files, EffectVolume, effect.Gap);

    /// <summary>Writes one line per entry so that changes are easy to read.</summary>
    public void Write(string path) =>
        AtomicFile.Write(path, $"{{\n  \"clips\": {Lines(Clips)},\n  \"music\": {Lines(Music)}\n}}\n");

    private static string Lines(SortedDictionary<string, SoundEntry> entries) =>
        $"{{\n{string.Join(",\n", entries.Select(entry => $"    \"{entry.Key}\": {JsonConvert.SerializeObject(entry.Value, Format)}"))}\n  }}";
}
