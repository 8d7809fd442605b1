using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Game.Animators;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>The button with which the player researches the next tier, and what stands in its place after the last.</summary>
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

    /// <summary>The tier that the player has reached.</summary>
    public Tier Tier
    {
        set
        {
            foreach (var image in _images)
                image.TierObject.ActiveSelf = image.Tier == value;
        }
    }

    /// <summary>The tier that the player has reached when there is nothing left to research, else 0.</summary>
    public Tier Last
    {
        set
        {
            if (value == _shownLast)
                return;
            _shownLast = value;
            // Hidden in battles without research.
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

    /// <summary>Whether the next tier can be had now.</summary>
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

    /// <summary>From 0 to 1.</summary>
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

    /// <summary>What stands for a tier that was reached.</summary>
    /// <param name="Image">Shown while the next one can be had.</param>
    /// <param name="FillImage">Fills up while the next one is researched.</param>
    public sealed record TierImage(Tier Tier, SceneObject TierObject, Image Image, Image FillImage);
}
