using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Actions;

/// <summary>Sends troops along a path of map nodes.</summary>
public readonly record struct MoveActionData(uint[] Ids, string[] Nodes);

/// <summary>Builds a building of the side's deck on a terrain.</summary>
public readonly record struct BuildActionData(string? Key, string? Node);

/// <summary>Makes each node of a chain send its troops on to the next one.</summary>
public readonly record struct RallyActionData(string[] Nodes);

/// <summary>Lets a terrain keep its troops again.</summary>
public readonly record struct CancelRallyActionData(string? Node);

/// <summary>Ends the battle in favour of the other side.</summary>
public readonly record struct GiveUpActionData
{
    public override string ToString() => "";
}

/// <summary>Researches the next tier.</summary>
public readonly record struct TierUpgradeActionData
{
    public override string ToString() => "";
}

/// <summary>Raises the level of an own building.</summary>
public sealed record LevelUpgradeActionData(uint Id);

/// <summary>Puts troops on a terrain at no cost.</summary>
public readonly record struct SpawnActionData(string? Key, string? Node, int Amount);

/// <summary>Says one of the fixed messages to the other side.</summary>
public readonly record struct SendMessageActionData(IngameMessage Message);

/// <summary>Ends the battle as a developer wishes.</summary>
public readonly record struct CheatActionData(CheatType Type);

public enum CheatType
{
    ForceWin,
    ForceTimeout,
}
