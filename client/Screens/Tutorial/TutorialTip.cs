using System.Collections;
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

    public void Setup(SceneObject parent) => Object.SetParent(parent);

    public void Show() => Object.ActiveSelf = true;

    /// <summary>Lets the player go on after a number of seconds.</summary>
    public void Show(float timeToContinue)
    {
        Show();
        StartRoutine(OfferToContinue(timeToContinue));
    }

    public void Hide() => _group.TweenAlpha(0, FadeTime).Then(() => Object.ActiveSelf = false);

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
