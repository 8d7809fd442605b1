using System.Globalization;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Taloran.Shared.Game.Data;

namespace Taloran.Sample.Utils;

/// <summary>
/// A card in the deck editor: whether it is in the deck, its level, and how many of its troops are on the field at the start.
/// </summary>
public sealed class CardSelector : Element
{
    private const float UnselectedAlpha = 0.3f;

    [Authored]
    private CanvasGroup _group = null!;

    [Authored]
    private Toggle _toggle = null!;

    [Authored]
    private Image _image = null!;

    [Authored]
    private Image _tierImage = null!;

    [Authored]
    private Text _nameLabel = null!;

    [Authored]
    private Image _costImage = null!;

    [Authored]
    private Text _costLabel = null!;

    [Authored]
    private Text _classLabel = null!;

    [Authored]
    private Text _levelLabel = null!;

    [Authored]
    private Slider _levelSlider = null!;

    [Authored]
    private TextInput _amountField = null!;

    [Authored]
    private Sprite[] _tierImages = [];

    /// <summary>The highest level that players see, which is the same for all rarities.</summary>
    [Authored]
    private int _maxLevel;

    private CardData _cardData = null!;
    private int _baseLevel;

    public event Action? OnChange;

    public CardData Card
    {
        get => _cardData;
        set
        {
            _cardData = value;
            _baseLevel = value.CardRarity.BaseLevel();
            _image.Sprite = value.Frame ?? _image.Sprite;
            _nameLabel.Content = value.CardName;
            _classLabel.Content = $"{value.CardClass}";
            _amountField.Content = "";
            var building = value as BuildingCardData;
            _costImage.Object.ActiveSelf = _tierImage.Object.ActiveSelf = building != null;
            _amountField.Object.ActiveSelf = building is BarrackCardData;
            if (building == null)
                return;
            _costLabel.Content = $"{building.Data.Cost.Amount}";
            _tierImage.Sprite = _tierImages[Math.Clamp((int)building.Data.RequiredTier, 1, _tierImages.Length) - 1];
        }
    }

    /// <summary>Whether the card is in the deck.</summary>
    public bool Selected
    {
        get => _toggle.IsOn;
        set
        {
            _toggle.IsOn = value;
            _group.Alpha = value ? 1 : UnselectedAlpha;
            _levelSlider.Interactable = _amountField.Interactable = value;
        }
    }

    /// <summary>The card's level in a player's collection, where new cards of every rarity start at 1.</summary>
    public int Level
    {
        get => (int)MathF.Round(_levelSlider.Value * MaxOffset);
        set
        {
            var offset = Math.Clamp(value, 0, MaxOffset);
            _levelLabel.Content = $"lvl {offset + _baseLevel}";
            _levelSlider.Value = (float)offset / MaxOffset;
        }
    }

    /// <summary>How many of the card's troops are on the field at the start.</summary>
    public int Amount
    {
        get => int.TryParse(_amountField.Content, NumberStyles.None, CultureInfo.InvariantCulture, out var amount) ? amount : 0;
        set
        {
            // Does not replace a text with the same value: the player may be editing it. Shows 0 as an empty field because typing 5 in
            // front of a 0 would result in 50.
            if (value != Amount)
                _amountField.Content = value > 0 ? $"{value}" : "";
        }
    }

    public Preferences.Card Value => new(_cardData.Key, Level, Amount);

    public bool EnableLevel
    {
        set => _levelLabel.Object.ActiveSelf = _levelSlider.Object.ActiveSelf = value;
    }

    private int MaxOffset => _maxLevel - _baseLevel;

    /// <summary>Called whenever a control in the row changes.</summary>
    public void Changed() => OnChange?.Invoke();
}
