namespace Engine.Content;

/// <summary>Authored data that other data and templates refer to by its name.</summary>
public abstract class DataAsset
{
    public required string Name { get; init; }

    /// <summary>The name as names of types and templates are written: "siege_tower" is "SiegeTower".</summary>
    protected internal string PascalCaseName => string.Concat(GetWords(Name));

    /// <summary>A name as players read it: "siege_tower" is "Siege Tower".</summary>
    protected static string ToDisplayName(string name) => string.Join(' ', GetWords(name));

    private static IEnumerable<string> GetWords(string name) => name.Split('_', StringSplitOptions.RemoveEmptyEntries).Select(static word => char.ToUpperInvariant(word[0]) + word[1..]);

    /// <summary>Finds the place of a key in the file that the data was read from; null when it was made otherwise.</summary>
    internal ValueReader? Reader { get; set; }

    /// <summary>The file and line in which it begins; null when it was made otherwise.</summary>
    public string? Location => Reader?.Location;

    public override string ToString() => Name;

    /// <summary>What to throw for a mistake that only shows beside other data.</summary>
    public ContentException CreateError(string key, string problem) => Reader?.CreateError(key, problem) ?? new ContentException($"'{Name}', key '{key}': {problem}");

    /// <summary>Other data that it is made of.</summary>
    public virtual IEnumerable<DataAsset> Dependencies => [];

    /// <summary>What is wrong with values that are each right by themselves: the key to blame and the problem with it.</summary>
    public virtual IEnumerable<(string Key, string Problem)> FindMistakes() => [];

    /// <summary>What a key refers to when the file leaves it out, because that follows from the name; null for all other keys.</summary>
    protected internal virtual string? GetDefaultReference(string key) => null;
}
