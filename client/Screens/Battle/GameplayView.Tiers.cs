using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Game.Animators;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

// The button with which the player researches the next tier.
public sealed partial class GameplayView
{
    [Authored]
    private Button _tierUpgradeButton = null!;

    [Authored]
    private Text _tierUpgradeCostText = null!;

    [Authored]
    private Image _tierUpgradeCostImage = null!;

    [Authored]
    private Image _tierUpgradeHighlight = null!;

    [Authored]
    private TierImage[] _tierImages = [];

    [Authored]
    private SceneObject _lastTier = null!;

    [Authored]
    private Image _lastTierImage = null!;

    [Authored]
    private Text _lastTierText = null!;

    [Authored]
    private Sprite[] _tierSprites = [];

    private Tier _shownLastTier;

    /// <summary>The button's object, for those who point at it.</summary>
    public SceneObject TierUpgrade => _tierUpgradeButton.Object;

    /// <summary>The tier that the player has reached.</summary>
    public Tier Tier
    {
        set
        {
            foreach (var image in _tierImages)
                image.TierObject.ActiveSelf = image.Tier == value;
        }
    }

    /// <summary>The tier that the player has reached when there is nothing left to research, else 0.</summary>
    public Tier LastTier
    {
        set
        {
            if (value == _shownLastTier)
                return;
            _shownLastTier = value;
            // Who never had anything to research knows nothing of tiers.
            _lastTier.ActiveSelf = value > Tier.Tier1;
            if (!_lastTier.ActiveSelf)
                return;
            _lastTierImage.Sprite = _tierSprites[(int)value - 1];
            _lastTierText.Content = $"TIER {(int)value}";
        }
    }

    public bool TierUpgradeActive
    {
        set => _tierUpgradeButton.Object.ActiveSelf = value;
    }

    /// <summary>Whether the next tier can be had now.</summary>
    public bool TierUpgradeEnabled
    {
        set
        {
            foreach (var image in _tierImages)
                image.Image.Object.ActiveSelf = value;
            _tierUpgradeCostImage.Color = _tierUpgradeCostImage.Color.WithAlpha(value ? 1 : 0.5f);
        }
    }

    public bool TierUpgradeInProgress
    {
        set
        {
            foreach (var image in _tierImages)
                image.FillImage.Object.ActiveSelf = value;
            _tierUpgradeCostImage.Object.ActiveSelf = !value;
        }
    }

    /// <summary>From 0 to 1.</summary>
    public float TierUpgradeProgress
    {
        set
        {
            foreach (var image in _tierImages)
                image.FillImage.FillAmount = value;
        }
    }

    public int TierUpgradeCost
    {
        set => _tierUpgradeCostText.ShowNumber(value);
    }

    public void HighlightTier() => _tierUpgradeHighlight.FadeHighlight(HighlightTime, HighlightTime);

    /// <summary>What stands for a tier that was reached.</summary>
    /// <param name="Image">Shown while the next one can be had.</param>
    /// <param name="FillImage">Fills up while the next one is researched.</param>
    public sealed record TierImage(Tier Tier, SceneObject TierObject, Image Image, Image FillImage);
}
