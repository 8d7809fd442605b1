using Engine.Content;
using Engine.Interface;
using Taloran.Client.Data;
using Taloran.Client.Views.Common;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Account;

/// <summary>A small card that only shows its image, rarity and level.</summary>
public sealed class SimpleDeckCardCellView : CellView
{
    [Authored]
    private Image _cardImage = null!;

    [Authored]
    private Text _cardLevelText = null!;

    public void Setup(BuildingCardData data, int level)
    {
        Require<Image>().Sprite = ClientDatasets.Instance.Rarities.Find(data.CardRarity)!.Cell;
        (_cardImage.Sprite, _cardLevelText.Content) = (data.Frame, $"{level}");
    }
}
