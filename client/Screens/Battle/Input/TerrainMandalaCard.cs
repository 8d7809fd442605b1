using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Game.Input;

/// <summary>Offers one building on a terrain, with its price or the tier that it needs.</summary>
public sealed class TerrainMandalaCard : Element
{
    [Authored]
    private SceneObject _active = null!;

    [Authored]
    private SceneObject _inactive = null!;

    [Authored]
    private SceneObject _lockedCost = null!;

    [Authored]
    private SceneObject _offCardCostFrame = null!;

    [Authored]
    private SceneObject _highest = null!;

    [Authored]
    private SceneObject _upgrade = null!;

    [Authored]
    private Image _background = null!;

    [Authored]
    private Sprite[] _rarityBackgrounds = [];

    [Authored]
    private Image _activeFrame = null!;

    [Authored]
    private Image _inactiveFrame = null!;

    [Authored]
    private Text _cost = null!;

    [Authored]
    private Color _tooDearColor;

    [Authored]
    private TierImage[] _tierImages = [];

    private BuildingCardData _data = null!;
    private int _shownCost = -1;

    /// <summary>Raised when the player taps the card, whether or not it can be used now.</summary>
    public event Action<TerrainMandalaCard>? OnClick;

    /// <summary>What the card offers.</summary>
    public BuildingCardData CardData
    {
        get => _data;
        set
        {
            _data = value;
            _background.Sprite = _rarityBackgrounds[Math.Max((int)value.CardRarity, 0)];
            (_activeFrame.Sprite, _inactiveFrame.Sprite) = (value.Frame, value.InactiveFrame);
        }
    }

    /// <summary>Whether the choice is possible now.</summary>
    public bool Active
    {
        set => (_active.ActiveSelf, _inactive.ActiveSelf) = (value, !value);
    }

    /// <summary>Whether the card improves what stands there already.</summary>
    public bool Upgrade
    {
        set => _upgrade.ActiveSelf = value;
    }

    /// <summary>Whether what stands there cannot be improved any further, so that there is no price.</summary>
    public bool Highest
    {
        set
        {
            _highest.ActiveSelf = value;
            ShowPrice();
        }
    }

    /// <summary>The tier that the player still lacks for the card; 0 when it is not locked.</summary>
    public Tier LockedTier
    {
        set
        {
            foreach (var image in _tierImages)
                image.Object.ActiveSelf = image.Tier == value;
            _lockedCost.ActiveSelf = value > Tier.Tier1;
            ShowPrice();
        }
    }

    public void Clicked() => OnClick?.Invoke(this);

    /// <param name="affordable">Whether the player has as much.</param>
    public void ShowCost(int cost, bool affordable)
    {
        _cost.Color = affordable ? Color.White : _tooDearColor;
        if (cost == _shownCost)
            return;
        _shownCost = cost;
        _cost.Content = $"{cost}";
    }

    private void ShowPrice() => _offCardCostFrame.ActiveSelf = !_lockedCost.ActiveSelf && !_highest.ActiveSelf;

    /// <summary>The mark of a tier.</summary>
    public sealed record TierImage(Tier Tier, SceneObject Object);
}
