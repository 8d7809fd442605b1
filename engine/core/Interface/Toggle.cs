using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A switch that changes with every click.</summary>
public sealed class Toggle : Element, IClickHandler
{
    private bool _isOn;

    public bool Interactable { get; set; } = true;

    /// <summary>What is only shown while the switch is on, or null.</summary>
    public SceneObject? On { get; set; }

    /// <summary>What is only shown while the switch is off, or null.</summary>
    public SceneObject? Off { get; set; }

    public bool IsOn
    {
        get => _isOn;
        set
        {
            if (On != null)
                On.ActiveSelf = value;
            if (Off != null)
                Off.ActiveSelf = !value;
            if (value == _isOn)
                return;
            _isOn = value;
            Changed?.Invoke(value);
        }
    }

    public event Action<bool>? Changed;

    public void OnClicked(PointerEvent click)
    {
        if (Interactable)
            IsOn = !IsOn;
    }
}
