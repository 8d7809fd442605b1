using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A switch that the player can turn on and off.</summary>
public sealed class Toggle : Element, IClickHandler
{
    private bool _isOn;

    public bool Interactable { get; set; } = true;

    /// <summary>An object that is only visible while the switch is on, or null.</summary>
    public SceneObject? On { get; set; }

    /// <summary>An object that is only visible while the switch is off, or null.</summary>
    public SceneObject? Off { get; set; }

    public bool IsOn
    {
        get => _isOn;
        set
        {
            if (value == _isOn)
                return;
            SetQuietly(value);
            Changed?.Invoke(value);
        }
    }

    public event Action<bool>? Changed;

    /// <summary>Changes the switch without raising <see cref="Changed"/>.</summary>
    public void SetQuietly(bool on)
    {
        _isOn = on;
        Show();
    }

    public void OnClicked(PointerEvent click)
    {
        if (Interactable)
            IsOn = !IsOn;
    }

    protected internal override void OnCreated() => Show();

    private void Show()
    {
        if (On != null)
            On.ActiveSelf = IsOn;
        if (Off != null)
            Off.ActiveSelf = !IsOn;
    }
}
