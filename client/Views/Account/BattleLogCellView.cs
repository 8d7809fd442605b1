using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Qel;
using Taloran.Client.App;
using Taloran.Client.Views.Common;
using Taloran.Shared.Protos;
using MatchLog = Taloran.Shared.Protos.GetLogsResponse.Types.MatchLog;

namespace Taloran.Client.Views.Account;

/// <summary>Shows the result of a battle, its two players and their decks.</summary>
public sealed class BattleLogCellView : CellView
{
    /// <summary>The backgrounds for each <see cref="Result"/>, in the same order.</summary>
    [Authored]
    private Sprite[] _backgrounds = [];

    /// <summary>The objects that show each <see cref="Result"/>, in the same order.</summary>
    [Authored]
    private SceneObject[] _results = [];

    [Authored]
    private Text _scoreDeltaText = null!;

    [Authored]
    private Text _timePastStartedText = null!;

    [Authored]
    private Text _mapNameText = null!;

    [Authored]
    public FighterView HomePlayer { get; private set; } = null!;

    [Authored]
    public FighterView VisitorPlayer { get; private set; } = null!;

    public void SetupWithBattleLog(MatchLog log, string map)
    {
        Require<Image>().Sprite = _backgrounds[(int)log.Result];
        for (var i = 0; i < _results.Length; i++)
            _results[i].ActiveSelf = i == (int)log.Result;
        _scoreDeltaText.Content = log.ScoreDelta >= 1 ? $"+{log.ScoreDelta}" : $"{log.ScoreDelta}";
        _timePastStartedText.Content = $"{TimeUtils.FormatTimeSpanShorter(AppDateTime.UtcNow - TimeUtils.ConvertLongToDateTime(log.StartedAt)).TrimEnd()} ago";
        _mapNameText.Content = $"Map: {map}";
    }
}
