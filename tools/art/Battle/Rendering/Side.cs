namespace Taloran.Art.Battle.Rendering;

/// <summary>Whose colours a thing wears.</summary>
public enum Side
{
    Home,
    Visitor,
}
