using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Dims everything except one element and only lets the player tap that element.</summary>
public sealed class RelayOverlayPanel : Element
{
    private const float FadeTime = 1;

    [Authored]
    private Hole _hole = null!;

    [Authored]
    private Image _rim = null!;

    [Authored]
    private ClickRelay _clickRelay = null!;

    [Authored]
    private Sprite _circle = null!;

    [Authored]
    private Sprite _rectangle = null!;

    [Authored]
    private float _rectangleCorner;

    private CanvasGroup _group = null!;
    private Func<Vector2>? _relayPosition;
    private bool _shown;

    public enum Shape
    {
        Default = 0,
        Circle = 1,
        Rectangle = 2,
    }

    /// <summary>Raised when the panel starts fading out.</summary>
    public event Action? OnHide;

    /// <summary>The hole over the highlighted element.</summary>
    public SceneObject HoleObject => _hole.Object;

    /// <param name="relayPosition">Returns the centre of the hole on the screen. Called again in every frame.</param>
    /// <param name="relaySize">The size of the hole in interface units.</param>
    /// <param name="relayCallback">Called when the player taps inside the hole.</param>
    public void Setup(SceneObject parent, Func<Vector2> relayPosition, Vector2 relaySize, Action relayCallback, Shape shape)
    {
        Object.SetParent(parent);
        _relayPosition = relayPosition;
        _hole.Rectangle.Size = relaySize;
        if (shape == Shape.Rectangle)
            (_hole.Corner, _rim.Sprite) = (_rectangleCorner, _rectangle);
        else
            _rim.Sprite = _circle;
        _clickRelay.Callback += relayCallback;
        UpdatePosition();
    }

    public void Show()
    {
        Object.ActiveSelf = _shown = true;
        UpdateBlocking();
        Host.Tweens.Stop(_group);
        _group.TweenAlpha(1, FadeTime);
    }

    public void Hide()
    {
        OnHide?.Invoke();
        // Ignores further taps, which would call the callback again.
        _shown = _group.BlocksHits = false;
        Host.Tweens.Stop(_group);
        _group.TweenAlpha(0, FadeTime).Then(() => Object.ActiveSelf = false);
    }

    protected override void OnCreated()
    {
        _group = Require<CanvasGroup>();
        _group.Alpha = 0;
        _group.BlocksHits = false;
    }

    protected override void OnFrame() => UpdateBlocking();

    protected override void OnLateFrame() => UpdatePosition();

    protected override void OnDestroyed() => OnHide = null;

    // Does not block a touch that started before the panel appeared, because it was meant for something else.
    private void UpdateBlocking() => _group.BlocksHits = _shown && (_group.BlocksHits || !Host.Interface.Pointer.Held);

    private void UpdatePosition()
    {
        if (_relayPosition != null)
            _hole.Object.Position = new Vector3(_relayPosition(), 0);
    }
}
