using System.Collections;
using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Says something to a new player, over everything beside it.</summary>
public sealed class TutorialTip : Element
{
    private const float FadeTime = 0.5f;

    [Authored]
    private Text _label = null!;

    [Authored]
    private CanvasGroup _continueButton = null!;

    private CanvasGroup _group = null!;

    /// <summary>Raised when the player has read it and goes on.</summary>
    public event Action? Continue;

    public string Text
    {
        set => _label.Content = value;
    }

    /// <param name="height">Where in the parent's area the tip is, from 0 to 1; null for where its template has it.</param>
    public void Setup(SceneObject parent, float? height)
    {
        Object.SetParent(parent);
        if (height is { } share)
            Rectangle.AnchorMin = Rectangle.AnchorMax = new Vector2(0.5f, share);
    }

    public void Show() => Object.ActiveSelf = true;

    /// <summary>Lets the player go on after a number of seconds.</summary>
    public void Show(float timeToContinue)
    {
        Show();
        StartRoutine(OfferToContinue(timeToContinue));
    }

    public void Hide()
    {
        // Whoever taps twice would go on twice.
        _group.Interactable = false;
        _group.TweenAlpha(0, FadeTime).Then(() => Object.ActiveSelf = false);
    }

    public void TappedContinue()
    {
        Hide();
        Continue?.Invoke();
    }

    protected override void OnCreated() => _group = Require<CanvasGroup>();

    protected override void OnFrame() => Object.SiblingIndex = int.MaxValue;

    private IEnumerator OfferToContinue(float delay)
    {
        yield return delay;
        _continueButton.Object.ActiveSelf = true;
        _continueButton.Alpha = 0;
        _continueButton.TweenAlpha(1, FadeTime);
    }
}
