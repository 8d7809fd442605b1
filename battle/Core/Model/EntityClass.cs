namespace Taloran.Shared.Game.Model;

/// <summary>The class of a unit or building. Attackers use it to choose targets and to calculate damage.</summary>
public enum EntityClass
{
    Cavalry = 0,
    Infantry = 1,
    Ranged = 2,
    Building = 3,
    Castle = 5,
}
