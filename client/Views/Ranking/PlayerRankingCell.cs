using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Views.Common;
using Taloran.Shared.Rules;
using Member = Taloran.Shared.Protos.Ranking.Types.Member;

namespace Taloran.Client.Views.Ranking;

/// <summary>Shows the rank and score of a player.</summary>
public sealed class PlayerRankingCell : CellView
{
    [Authored]
    private Image _imagePlayerPositionBg = null!;

    [Authored]
    private Text _textPlayerPosition = null!;

    [Authored]
    private Image _imageFlag = null!;

    [Authored]
    private Text _textPlayerName = null!;

    [Authored]
    private Text _textPlayerScore = null!;

    [Authored]
    private SceneObject _trophiesImage = null!;

    [Authored]
    private SceneObject _winsText = null!;

    /// <summary>The backgrounds for the ranks 1, 2 and 3 and for all lower ranks, in this order.</summary>
    [Authored]
    private Sprite[] _positions = [];

    [Authored]
    private Sprite _selfRow = null!;

    [Authored]
    private Sprite _prizeRow = null!;

    /// <param name="countsWins">
    /// Whether the score is a number of victories in a league. In a league, the ranks that win a prize are highlighted.
    /// </param>
    public void SetupWithRankingMember(Member member, bool isLocalPlayer, bool countsWins = false)
    {
        (_textPlayerName.Content, _textPlayerScore.Content, _textPlayerPosition.Content) =
            (member.Name, StringUtils.GetSpacedString(member.Score), $"{member.Rank}");
        _imageFlag.Sprite = ClientDatasets.Instance.Flags.Find(member.Locale)?.Sprite;
        _imagePlayerPositionBg.Sprite = _positions[Math.Clamp(member.Rank, 1, _positions.Length) - 1];
        (_winsText.ActiveSelf, _trophiesImage.ActiveSelf) = (countsWins, !countsWins);
        if (isLocalPlayer)
            Require<Image>().Sprite = _selfRow;
        else if (countsWins && member.Rank <= LeagueRules.PrizePlaces)
            Require<Image>().Sprite = _prizeRow;
    }
}
