using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Client.Views.Account;

/// <summary>Shows one of the players of a battle and their deck.</summary>
public sealed class FighterView : Element
{
    [Authored]
    private Text _playerNameText = null!;

    [Authored]
    private Text _playerTrophiesText = null!;

    [Authored]
    private Image _playerFlagImage = null!;

    [Authored]
    private SceneObject _cards = null!;

    [Authored]
    private Template _cardTemplate = null!;

    public event Action? ProfileClicked;

    public void Setup(Profile profile, CardDataset dataset, CardCollectionConfig config, Action<BuildingCardData> onCardClick)
    {
        (_playerNameText.Content, _playerTrophiesText.Content) = (profile.Name, StringUtils.GetSpacedString(profile.Score));
        _playerFlagImage.Sprite = ClientDatasets.Instance.Flags.Find(profile.Locale)?.Sprite;
        // Leaves out collectors, which every deck contains.
        var deck = from data in dataset.OfType<BuildingCardData>()
                   where data is not CollectorCardData
                   join card in profile.Deck on data.Key equals card.Id
                   orderby data.Order
                   select (data, card.Level);
        foreach (var (data, level) in deck)
        {
            var cell = Host.Instantiate(_cardTemplate, parent: _cards).Get<SimpleDeckCardCellView>()!;
            cell.Setup(data, config.GetDisplayableLevel(data.Key, level));
            cell.SetupInput(0, _ => onCardClick(data));
        }
    }

    public void OnProfileClick() => ProfileClicked?.Invoke();
}
