using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A switch that changes with every click.</summary>
public sealed class Toggle : Element, IClickHandler
{
    public bool Interactable { get; set; } = true;

    /// <summary>What is only shown while the switch is on, or null.</summary>
    public SceneObject? On { get; set; }

    /// <summary>What is only shown while the switch is off, or null.</summary>
    public SceneObject? Off { get; set; }

    public bool IsOn
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            Show();
            Changed?.Invoke(value);
        }
    }

    public event Action<bool>? Changed;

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
