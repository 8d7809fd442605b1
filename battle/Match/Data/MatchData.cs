using Engine.Content;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>A kind of match.</summary>
public class MatchData : DataAsset
{
    public string Key => Name;

    /// <summary>The referee, who holds the rules.</summary>
    public RefereeData Referee { get; init; } = null!;

    /// <summary>What plays for a human side.</summary>
    public PlayerData Player { get; init; } = null!;

    /// <summary>What plays for a side led by a bot.</summary>
    public PlayerData Bot { get; init; } = null!;

    public RulesData Rules => Referee.Rules;
}

/// <summary>A battle that teaches the game.</summary>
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
