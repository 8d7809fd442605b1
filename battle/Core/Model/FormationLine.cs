namespace Taloran.Shared.Game.Model;

/// <summary>A troop's row in a formation, from back to front.</summary>
public enum FormationLine
{
    Rearguard,
    Middle,
    Vanguard,
    Cavalry,
}
