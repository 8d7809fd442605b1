namespace Engine.Content;

/// <summary>Authored data that other data and templates can refer to by name.</summary>
public abstract class DataAsset
{
    public required string Name { get; init; }

    /// <summary>The name as it is written in the names of templates and related data: "siege_tower" becomes "SiegeTower".</summary>
    protected internal string PascalCaseName => string.Concat(GetWords(Name));

    /// <summary>Converts a name for display: "siege_tower" becomes "Siege Tower".</summary>
    protected static string ToDisplayName(string name) => string.Join(' ', GetWords(name));

    private static IEnumerable<string> GetWords(string name) =>
        name.Split('_', StringSplitOptions.RemoveEmptyEntries).Select(static word => char.ToUpperInvariant(word[0]) + word[1..]);

    /// <summary>Locates the asset's keys in its data file, for error messages. Null if the asset does not come from a data file.</summary>
    internal ValueReader? Reader { get; set; }

    /// <summary>The file and line where the asset begins, or null if it does not come from a data file.</summary>
    public string? Location => Reader?.Location;

    public override string ToString() => Name;

    /// <summary>Creates the exception for a value that is only invalid in combination with other data.</summary>
    public ContentException CreateError(string key, string problem) =>
        Reader?.CreateError(key, problem) ?? new ContentException($"'{Name}', key '{key}': {problem}");

    /// <summary>The assets that are preloaded together with this one, such as the sprites of a clip.</summary>
    public virtual IEnumerable<DataAsset> Dependencies => [];

    /// <summary>Returns errors that the rules for single members cannot find, each with the key that causes it.</summary>
    public virtual IEnumerable<(string Key, string Problem)> FindMistakes() => [];

    /// <summary>
    /// Returns the default value for a key that the file omits, usually derived from the asset's name, or null if there is none.
    /// </summary>
    protected internal virtual string? GetDefaultReference(string key) => null;
}
