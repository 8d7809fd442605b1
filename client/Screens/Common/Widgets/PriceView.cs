using Engine.Content;
using Engine.Graphics;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>What a price is paid with.</summary>
public enum PriceKind
{
    Soft = 0,
    Hard = 1,
    Money = 2,

    /// <summary>Nothing can be bought: the tag only has a word.</summary>
    None = 3,
}

/// <summary>Shows a price, in the colour of what it is paid with.</summary>
public sealed class PriceView : Element
{
    [Authored]
    private Text _amount = null!;

    [Authored]
    private Image _currency = null!;

    /// <summary>The faces by kind.</summary>
    [Authored]
    private Sprite[] _faces = [];

    /// <summary>The icons of coins and gems.</summary>
    [Authored]
    private Sprite[] _icons = [];

    public void Show(string amount, PriceKind kind)
    {
        _amount.Content = amount;
        Require<Image>().Sprite = _faces[(int)kind];
        _currency.Object.ActiveSelf = kind is PriceKind.Soft or PriceKind.Hard;
        if (_currency.Object.ActiveSelf)
            _currency.Sprite = _icons[(int)kind];
    }
}
