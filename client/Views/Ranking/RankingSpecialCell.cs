using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Data;
using Member = Taloran.Shared.Protos.Ranking.Types.Member;

namespace Taloran.Client.Views.Ranking;

/// <summary>Shows one of a league's three best players on the podium.</summary>
public sealed class RankingSpecialCell : Element
{
    [Authored]
    private Text _playerPositionText = null!;

    [Authored]
    private Image _flagImage = null!;

    [Authored]
    private Text _playerNameText = null!;

    [Authored]
    private Text _winsText = null!;

    [Authored]
    private SceneObject _glow = null!;

    public void SetupWithMember(Member member, bool isLocalPlayer)
    {
        (_playerPositionText.Content, _playerNameText.Content, _winsText.Content) = ($"{member.Rank}", member.Name, $"WINS {member.Score}");
        _flagImage.Sprite = ClientDatasets.Instance.Flags.Find(member.Locale)?.Sprite;
        _glow.ActiveSelf = isLocalPlayer;
    }
}
