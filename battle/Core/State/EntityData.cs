using Engine.Content;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Data;

/// <summary>Describes a type of entity, such as a troop or a building.</summary>
public class EntityData : DataAsset
{
    private const string Suffix = "Data";

    /// <summary>The id of this type of entity in datasets and orders.</summary>
    public string Key => Name;

    /// <summary>The template for the simulation.</summary>
    [Authored]
    public Template? Prefab { get; init; }

    /// <summary>The template for a presentation. Null if the entity is not displayed, for example on a server.</summary>
    public Template? VisualPrefab { get; internal set; }

    /// <summary>The id of this type of entity in the messages that create entities on clients.</summary>
    public string Hash => Prefab?.NetworkId ?? throw new InvalidOperationException($"'{Name}' has no prefab to identify it in messages.");

    public override IEnumerable<(string Key, string Problem)> FindMistakes() =>
        Prefab != null && !IsValidPrefab(Prefab) ? [("prefab", $"{Prefab} doesn't create the type of entity that {GetType().Name} describes.")] : [];

    protected override string? GetDefaultReference(string key) =>
        key == "prefab" && Name.EndsWith(Suffix, StringComparison.Ordinal)
            ? Name[..^Suffix.Length]
            : null;

    /// <summary>Returns whether a template creates the type of entity that this data describes.</summary>
    protected virtual bool IsValidPrefab(Template template) => template.Has<Entity>();
}
