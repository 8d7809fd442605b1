namespace Engine.Content;

/// <summary>Authored data that other data and templates refer to by its name.</summary>
public abstract class DataAsset
{
    public required string Name { get; init; }

    public override string ToString() => Name;

    /// <summary>What is wrong with values that are each right by themselves: the key to blame and the problem with it.</summary>
    public virtual IEnumerable<(string Key, string Problem)> FindMistakes() => [];
}
