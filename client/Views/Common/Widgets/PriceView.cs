using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>The type of payment for a price.</summary>
public enum PriceKind
{
    Soft = 0,
    Hard = 1,
    Money = 2,

    /// <summary>There is no price, only text such as "Sold out".</summary>
    None = 3,
}

/// <summary>Shows a price on a background that depends on the type of payment.</summary>
public sealed class PriceView : Element
{
    /// <summary>The amount with its currency icon.</summary>
    [Authored]
    private SceneObject _sum = null!;

    [Authored]
    private Text _amount = null!;

    [Authored]
    private Image _currency = null!;

    /// <summary>The text for prices without an icon.</summary>
    [Authored]
    private Text _words = null!;

    /// <summary>The backgrounds, by <see cref="PriceKind"/>.</summary>
    [Authored]
    private Sprite[] _faces = [];

    /// <summary>The icons for coins and gems.</summary>
    [Authored]
    private Sprite[] _icons = [];

    public void Show(string amount, PriceKind kind)
    {
        var hasIcon = kind is PriceKind.Soft or PriceKind.Hard;
        Require<Image>().Sprite = _faces[(int)kind];
        (_sum.ActiveSelf, _words.Object.ActiveSelf) = (hasIcon, !hasIcon);
        (hasIcon ? _amount : _words).Content = amount;
        if (hasIcon)
            _currency.Sprite = _icons[(int)kind];
    }
}
