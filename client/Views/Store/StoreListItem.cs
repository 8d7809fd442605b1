using Engine.Content;
using Engine.Interface;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Store;

/// <summary>A regular store item, which is not part of a limited offer: a chest, coins or gems.</summary>
public sealed class StoreListItem : CellView
{
    [Authored]
    private Image _picture = null!;

    [Authored]
    private Text _titleText = null!;

    [Authored]
    private Text _lineText = null!;

    [Authored]
    private PriceView _price = null!;

    public void SetupChest(OrderData order, ChestData chest, int arena)
    {
        (_picture.Sprite, _titleText.Content, _lineText.Content) = (chest.Picture, chest.ChestName, $"Arena {arena}");
        SetupPrice(order, arena);
    }

    public void SetupSoftCurrency(OrderData order, int arena)
    {
        SetupPack(order.OrderId, order.Items[0].Amount, "Coins");
        SetupPrice(order, arena);
    }

    public void SetupHardCurrency(IapData product)
    {
        SetupPack(product.ProductId, product.Items[0].Amount, "Gems");
        _price.Show(product.Price, PriceKind.Money);
    }

    private void SetupPack(string orderId, int amount, string currency)
    {
        var order = ClientDatasets.Instance.Orders.Find(orderId);
        (_picture.Sprite, _titleText.Content, _lineText.Content) =
            (order?.OrderSprite, $"{order?.OrderPrefixName} of", $"{StringUtils.GetSpacedString(amount)} {currency}");
    }

    private void SetupPrice(OrderData order, int arena) => _price.Show(StringUtils.GetSpacedString(order.GetPrice(arena).HardPrice), PriceKind.Hard);
}
