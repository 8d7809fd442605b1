namespace Engine.Content;

/// <summary>Authored data that other data and templates refer to by its name.</summary>
public abstract class DataAsset
{
    public required string Name { get; init; }

    public override string ToString() => Name;
}
