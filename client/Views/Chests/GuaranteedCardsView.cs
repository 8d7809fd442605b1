using Engine.Content;
using Engine.Interface;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Chests;

/// <summary>Shows the minimum number of cards of one rarity in a chest.</summary>
public sealed class GuaranteedCardsView : Element
{
    [Authored]
    private CardRarity _rarity;

    [Authored]
    private string _one = "";

    [Authored]
    private string _many = "";

    [Authored]
    private Text _title = null!;

    [Authored]
    private Text _amount = null!;

    public void Setup(Chest chest)
    {
        var count = chest.GetGuaranteedCards((int)_rarity);
        Object.ActiveSelf = count > 0;
        (_title.Content, _amount.Content) = (count > 1 ? _many : _one, $"x{count}");
    }
}
