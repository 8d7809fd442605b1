namespace Taloran.Art.Battle.Rendering;

/// <summary>A side in a battle. Models are painted in its colours.</summary>
public enum Side
{
    Home,
    Visitor,
}
