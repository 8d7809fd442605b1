using Engine.Content;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>A type of match.</summary>
public class MatchData : DataAsset
{
    public string Key => Name;

    public RefereeData Referee { get; init; } = null!;

    /// <summary>The entity that represents a human player.</summary>
    public PlayerData Player { get; init; } = null!;

    /// <summary>The entity that represents a bot.</summary>
    public PlayerData Bot { get; init; } = null!;

    public RulesData Rules => Referee.Rules;
}

public sealed class TutorialMatchData : MatchData
{
    public MapData Map { get; init; } = null!;

    [Authored, AuthoredCount(1)]
    public CardData[] PlayerCards { get; init; } = [];

    [Authored]
    public CardData[] BotCards { get; init; } = [];

    public CastleCardData CastleCard { get; init; } = null!;

    public Reward Reward { get; init; } = new();
}
