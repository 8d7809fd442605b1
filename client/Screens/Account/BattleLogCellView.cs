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

/// <summary>Tells how a battle ended, and who fought it with what.</summary>
public sealed class BattleLogCellView : CellView
{
    [Authored]
    private Sprite _victoryBackground = null!;

    [Authored]
    private Sprite _defeatBackground = null!;

    [Authored]
    private SceneObject _victoryText = null!;

    [Authored]
    private SceneObject _defeatText = null!;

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
        var won = log.Result == Result.Won;
        Require<Image>().Sprite = won ? _victoryBackground : _defeatBackground;
        (_victoryText.ActiveSelf, _defeatText.ActiveSelf) = (won, !won);
        _scoreDeltaText.Content = log.ScoreDelta >= 1 ? $"+{log.ScoreDelta}" : $"{log.ScoreDelta}";
        _timePastStartedText.Content = $"{TimeUtils.FormatTimeSpanShorter(AppDateTime.UtcNow - TimeUtils.ConvertLongToDateTime(log.StartedAt)).TrimEnd()} ago";
        _mapNameText.Content = $"Map: {map}";
    }
}
