namespace Taloran.Art.Battle.Rendering;

/// <summary>The side whose colours a model has.</summary>
public enum Side
{
    Home,
    Visitor,
}
