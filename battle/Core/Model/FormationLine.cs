namespace Taloran.Shared.Game.Model;

/// <summary>A troop's line in a formation. The values are in order from back to front.</summary>
public enum FormationLine
{
    Rearguard,
    Middle,
    Vanguard,
    Cavalry,
}
