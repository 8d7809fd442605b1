using System.Numerics;
using Engine.Interface;
using Engine.Tweens;

namespace Taloran.Client.Views.Common;

/// <summary>Shows one item of a list.</summary>
public class CellView : Element
{
    private const float Duration = 0.3f;
    private const float DelayFactor = 0.04f;
    private const float MaxDelay = 0.5f;
    private const float ScaleFactor = 0.9f;
    private const float InitialAlpha = 0.6f;
    private const float Translation = 100;

    private Action<CellView>? _clickCallback;

    public int Index { get; set; }

    /// <summary>Raised when the view should show another item.</summary>
    public event Action<Cell>? UpdatedByIndex;

    /// <summary>Makes the cell clickable.</summary>
    public void SetupInput(int index, Action<CellView> clickCallback)
    {
        (Index, _clickCallback) = (index, clickCallback);
        Object.Add<InputListener>().ClickCallback += OnClick;
    }

    public void OnClick() => _clickCallback?.Invoke(this);

    public void UpdateByIndex(Cell cell) => UpdatedByIndex?.Invoke(cell);

    public void ScaleIn()
    {
        Object.LocalScale = new Vector3(ScaleFactor);
        StartTween(Object.TweenScale(Vector3.One, Duration));
        FadeIn();
    }

    public void TranslateX()
    {
        var position = Object.LocalPosition;
        Object.LocalPosition = position with { X = position.X - Translation };
        StartTween(Object.TweenLocalPosition(position, Duration));
        FadeIn();
    }

    public void FadeIn()
    {
        if (Get<CanvasGroup>() is not { } group)
            return;
        group.Alpha = InitialAlpha;
        StartTween(group.TweenAlpha(1, Duration));
    }

    protected override void OnDestroyed() => UpdatedByIndex = null;

    // Long lists can open scrolled down, so the last cells must not wait for all others.
    private void StartTween(Tween tween) => tween.After(Math.Min(Index * DelayFactor, MaxDelay)).With(Ease.BackOut);
}
