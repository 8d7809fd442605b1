using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;

namespace Taloran.Client.Views.Cards;

/// <summary>Shows one side of a unit, and whether its next level is better there.</summary>
public sealed class DeckCardAttributeCellView : Element
{
    [Authored]
    private Image _attrImage = null!;

    [Authored]
    private Text _attrName = null!;

    [Authored]
    private SceneObject _attrUpgradable = null!;

    [Authored]
    public Text AttrValue { get; private set; } = null!;

    public void Setup(Sprite icon, UnitAttribute attribute)
    {
        (_attrImage.Sprite, _attrName.Content, _attrUpgradable.ActiveSelf) = (icon, attribute.Name, attribute.Gain != 0);
        AttrValue.Markup = attribute.Gain == 0 ? attribute.Value : $"{attribute.Value} <color=#4b8d15>+{StringUtils.GetSpacedString(attribute.Gain)}</color>";
    }
}
