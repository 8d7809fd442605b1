using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;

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
    /// <summary>Shows an amount beside its currency.</summary>
    [Authored]
    private SceneObject _sum = null!;

    [Authored]
    private Text _amount = null!;

    [Authored]
    private Image _currency = null!;

    /// <summary>Shows what has no icon.</summary>
    [Authored]
    private Text _words = null!;

    /// <summary>The faces by kind.</summary>
    [Authored]
    private Sprite[] _faces = [];

    /// <summary>The icons of coins and gems.</summary>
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
