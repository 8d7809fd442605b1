using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Game.Animators;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>The button that upgrades the player's tier, and the sign that replaces it at the highest tier.</summary>
public sealed class TierView : Element
{
    [Authored]
    private Button _button = null!;

    [Authored]
    private Text _cost = null!;

    [Authored]
    private Image _coin = null!;

    [Authored]
    private Image _needed = null!;

    [Authored]
    private TierImage[] _images = [];

    [Authored]
    private SceneObject _last = null!;

    [Authored]
    private Image _lastImage = null!;

    [Authored]
    private Text _lastText = null!;

    [Authored]
    private Sprite[] _sprites = [];

    private Tier _shownLast;

    /// <summary>The button's object, for tutorials.</summary>
    public SceneObject ButtonObject => _button.Object;

    /// <summary>The player's current tier.</summary>
    public Tier Tier
    {
        set
        {
            foreach (var image in _images)
                image.TierObject.ActiveSelf = image.Tier == value;
        }
    }

    /// <summary>The player's current tier if it is the highest one, otherwise 0.</summary>
    public Tier Last
    {
        set
        {
            if (value == _shownLast)
                return;
            _shownLast = value;
            // If tier 1 is the highest, the battle has no tier upgrades, and there is nothing to show.
            _last.ActiveSelf = value > Tier.Tier1;
            if (!_last.ActiveSelf)
                return;
            _lastImage.Sprite = _sprites[(int)value - 1];
            _lastText.Content = $"TIER {(int)value}";
        }
    }

    public bool IsActive
    {
        set => _button.Object.ActiveSelf = value;
    }

    /// <summary>Whether the player can upgrade the tier now.</summary>
    public bool IsAvailable
    {
        set
        {
            foreach (var image in _images)
                image.Image.Object.ActiveSelf = value;
            _coin.Color = _coin.Color.WithAlpha(value ? 1 : 0.5f);
        }
    }

    public bool IsInProgress
    {
        set
        {
            foreach (var image in _images)
                image.FillImage.Object.ActiveSelf = value;
            _coin.Object.ActiveSelf = !value;
        }
    }

    /// <summary>The progress of the upgrade, from 0 to 1.</summary>
    public float Progress
    {
        set
        {
            foreach (var image in _images)
                image.FillImage.FillAmount = value;
        }
    }

    public int Cost
    {
        set => _cost.ShowNumber(value);
    }

    public void Highlight() => _needed.FadeHighlight();

    /// <summary>The button's images while the player is in the given tier.</summary>
    /// <param name="Image">Shown while the player can upgrade to the next tier.</param>
    /// <param name="FillImage">Fills up during the upgrade to the next tier.</param>
    public sealed record TierImage(Tier Tier, SceneObject TierObject, Image Image, Image FillImage);
}
