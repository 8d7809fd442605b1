namespace Engine.Content;

/// <summary>Authored data that other data and templates refer to by its name.</summary>
public abstract class DataAsset
{
    public required string Name { get; init; }

    /// <summary>The file that it was read from; empty when it was made otherwise.</summary>
    public string Source { get; internal set; } = "";

    public override string ToString() => Name;

    /// <summary>What to throw for a mistake that only shows beside other data.</summary>
    public ContentException Refuse(string key, string problem) => new($"{Source}: '{Name}', key '{key}': {problem}");

    /// <summary>What is wrong with values that are each right by themselves: the key to blame and the problem with it.</summary>
    public virtual IEnumerable<(string Key, string Problem)> FindMistakes() => [];
}
