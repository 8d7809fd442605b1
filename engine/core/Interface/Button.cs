using System.Numerics;
using Engine.Graphics;

namespace Engine.Interface;

/// <summary>A button that can be clicked. It shrinks slightly while it is pressed.</summary>
public sealed class Button : Element, IPressHandler, IClickHandler
{
    private const float PressedScale = 0.95f;
    private const float PressTime = 0.06f;
    private const float ReleaseTime = 0.18f;
    private const float PressedShift = 5;

    private bool _pressed;
    private float _elapsed = float.MaxValue;
    private float _startScale = 1;

    /// <summary>
    /// The sprite that the button's image shows while <see cref="Interactable"/> is false, or null if the image does not change. The two
    /// sprites are swapped, so this property contains the normal one during that time.
    /// </summary>
    public Sprite? Off { get; set; }

    /// <summary>Whether clicks have an effect.</summary>
    public bool Interactable
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            if (_pressed)
                SetPressed(pressed: false);
            if (Off != null && Rectangle.Graphic is Image image)
                (image.Sprite, Off) = (Off, image.Sprite);
        }
    } = true;

    /// <summary>Whether the button looks the same while it is pressed. Use this for large areas.</summary>
    public bool Still { get; set; }

    public event Action? Clicked;

    public void OnPressed(PointerEvent press)
    {
        if (Interactable && !Still)
            SetPressed(pressed: true);
    }

    public void OnReleased(PointerEvent press)
    {
        if (_pressed)
            SetPressed(pressed: false);
    }

    public void OnClicked(PointerEvent click)
    {
        if (Interactable)
            Clicked?.Invoke();
    }

    protected internal override void OnFrame()
    {
        var time = _pressed ? PressTime : ReleaseTime;
        if (_elapsed >= time)
            return;
        _elapsed = Math.Min(_elapsed + Host.FrameTime, time);
        var t = _elapsed / time - 1;
        // Pressing eases out. Releasing overshoots a little.
        var fraction = _pressed ? 1 - t * t : 1 + t * t * (2.7f * t + 1.7f);
        SetScale(float.Lerp(_startScale, _pressed ? PressedScale : 1, fraction));
    }

    protected internal override void OnDisabled()
    {
        if (!_pressed)
            return;
        SetPressed(pressed: false);
        _elapsed = float.MaxValue;
        SetScale(1);
    }

    private void SetPressed(bool pressed)
    {
        _pressed = pressed;
        _startScale = Object.LocalScale.X / Rectangle.Magnification;
        _elapsed = 0;
        if (Rectangle.Graphic is not Image image)
            return;
        image.Pressed = pressed;
        // The face of a pressed sprite is lower, so everything on the button moves down, too.
        Rectangle.ContentShift = pressed && image.Sprite?.Pressed != null ? new Vector2(0, -PressedShift) : default;
    }

    private void SetScale(float scale) => Object.LocalScale = new Vector3(scale * Rectangle.Magnification, scale * Rectangle.Magnification, 1);
}
