namespace Engine.Content;

/// <summary>Authored data that other data and templates can refer to by name.</summary>
public abstract class DataAsset
{
    public required string Name { get; init; }

    /// <summary>The name as written in types and templates: "siege_tower" becomes "SiegeTower".</summary>
    protected internal string PascalCaseName => string.Concat(GetWords(Name));

    /// <summary>Converts a name for display: "siege_tower" becomes "Siege Tower".</summary>
    protected static string ToDisplayName(string name) => string.Join(' ', GetWords(name));

    private static IEnumerable<string> GetWords(string name) =>
        name.Split('_', StringSplitOptions.RemoveEmptyEntries).Select(static word => char.ToUpperInvariant(word[0]) + word[1..]);

    /// <summary>Finds the location of a key in the data file, or null if the asset does not come from one.</summary>
    internal ValueReader? Reader { get; set; }

    /// <summary>The file and line where the asset begins, or null if it does not come from a data file.</summary>
    public string? Location => Reader?.Location;

    public override string ToString() => Name;

    /// <summary>Creates the exception for an error that only shows in combination with other data.</summary>
    public ContentException CreateError(string key, string problem) =>
        Reader?.CreateError(key, problem) ?? new ContentException($"'{Name}', key '{key}': {problem}");

    /// <summary>Other data that this asset consists of.</summary>
    public virtual IEnumerable<DataAsset> Dependencies => [];

    /// <summary>Returns errors in values that are valid on their own but not together, each with the key that causes it.</summary>
    public virtual IEnumerable<(string Key, string Problem)> FindMistakes() => [];

    /// <summary>
    /// Returns what a key refers to if the file omits it, for references that follow from the asset's name. Returns null for all other keys.
    /// </summary>
    protected internal virtual string? GetDefaultReference(string key) => null;
}
