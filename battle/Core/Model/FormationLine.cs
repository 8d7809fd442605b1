namespace Taloran.Shared.Game.Model;

/// <summary>Where a troop stands in a formation, from the back to the front.</summary>
public enum FormationLine
{
    Rearguard,
    Middle,
    Vanguard,
    Cavalry,
}
