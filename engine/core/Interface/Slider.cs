using System.Numerics;

namespace Engine.Interface;

/// <summary>Shows a value from 0 to 1, which the player can change.</summary>
public sealed class Slider : Element, IPressHandler, IDragHandler
{
    private float _value;

    public bool Interactable { get; set; } = true;

    /// <summary>The image that is filled up to the value, or null.</summary>
    public Image? Fill { get; set; }

    /// <summary>The element that moves along the slider with the value, or null.</summary>
    public Rectangle? Handle { get; set; }

    public float Value
    {
        get => _value;
        set
        {
            value = Math.Clamp(value, 0, 1);
            if (value == _value)
                return;
            SetQuietly(value);
            Changed?.Invoke(value);
        }
    }

    public event Action<float>? Changed;

    /// <summary>Changes the value without raising <see cref="Changed"/>.</summary>
    public void SetQuietly(float value)
    {
        _value = Math.Clamp(value, 0, 1);
        Show();
    }

    public void OnPressed(PointerEvent press) => SetFromPointer(press);

    public void OnReleased(PointerEvent press)
    {
    }

    public void OnDragStarted(PointerEvent drag)
    {
    }

    public void OnDragged(PointerEvent drag) => SetFromPointer(drag);

    public void OnDragEnded(PointerEvent drag)
    {
    }

    protected internal override void OnCreated() => Show();

    private void Show()
    {
        if (Fill != null)
            Fill.FillAmount = Value;
        if (Handle != null)
            (Handle.AnchorMin, Handle.AnchorMax) = (new Vector2(Value, Handle.AnchorMin.Y), new Vector2(Value, Handle.AnchorMax.Y));
    }

    private void SetFromPointer(PointerEvent pointer)
    {
        if (!Interactable)
            return;
        var bounds = Rectangle.Bounds;
        Value = (pointer.Position.X - bounds.Min.X) / bounds.Size.X;
    }
}
