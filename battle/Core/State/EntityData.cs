using Engine.Content;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Data;

/// <summary>What an entity is made from.</summary>
public class EntityData : DataAsset
{
    private const string Suffix = "Data";

    /// <summary>The name by which actions and bots speak of this kind of entity.</summary>
    public string Key => Name;

    /// <summary>What simulates the entity.</summary>
    [Authored]
    public Template? Prefab { get; init; }

    /// <summary>What shows the entity to players; null where nothing does, as on a server.</summary>
    public Template? VisualPrefab { get; internal set; }

    /// <summary>The number of this kind of entity on the wire.</summary>
    public string Hash => Prefab?.NetworkId ?? throw new InvalidOperationException($"'{Name}' has no prefab that could be sent.");

    public override IEnumerable<(string Key, string Problem)> FindMistakes() =>
        Prefab != null && !IsValidPrefab(Prefab) ? [("prefab", $"{Prefab} does not make what {GetType().Name} describes.")] : [];

    protected override string? GetDefaultReference(string key) => key == "prefab" && Name.EndsWith(Suffix, StringComparison.Ordinal) ? Name[..^Suffix.Length] : null;

    /// <summary>Whether a template makes entities of the kind that this data describes.</summary>
    protected virtual bool IsValidPrefab(Template template) => template.Has<Entity>();
}
