using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;

namespace Taloran.Client.Views.Cards;

/// <summary>Shows one attribute of a unit and how much the next level improves it.</summary>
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
