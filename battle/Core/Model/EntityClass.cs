namespace Taloran.Shared.Game.Model;

/// <summary>What a unit or building counts as when others choose targets and deal damage.</summary>
public enum EntityClass
{
    Cavalry = 0,
    Infantry = 1,
    Ranged = 2,
    Building = 3,
    Castle = 5,
}
