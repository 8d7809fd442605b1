using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Actions;

/// <summary>Sends troops along a path of map nodes.</summary>
public readonly record struct MoveActionData(uint[] Ids, string[] Nodes);

/// <summary>Constructs a building from the team's deck on a terrain.</summary>
public readonly record struct BuildActionData(string? Key, string? Node);

/// <summary>Makes each terrain in a chain send its troops on to the next one.</summary>
public readonly record struct RallyActionData(string[] Nodes);

/// <summary>Stops a terrain from sending its troops on.</summary>
public readonly record struct CancelRallyActionData(string? Node);

/// <summary>Ends the battle with a victory for the other team.</summary>
public readonly record struct GiveUpActionData
{
    public override string ToString() => "";
}

/// <summary>Researches the next tier.</summary>
public readonly record struct TierUpgradeActionData
{
    public override string ToString() => "";
}

/// <summary>Raises the level of one of the team's buildings.</summary>
public sealed record LevelUpgradeActionData(uint Id);

/// <summary>Puts troops on a terrain at no cost.</summary>
public readonly record struct SpawnActionData(string? Key, string? Node, int Amount);

/// <summary>Sends one of the predefined messages to the other team.</summary>
public readonly record struct SendMessageActionData(IngameMessage Message);

/// <summary>A cheat for developers, which ends the battle.</summary>
public readonly record struct CheatActionData(CheatType Type);

public enum CheatType
{
    ForceWin,
    ForceTimeout,
}
