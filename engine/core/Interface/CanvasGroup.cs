using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Fades or disables an object and its descendants.</summary>
public sealed class CanvasGroup : Element
{
    public float Alpha { get; set; } = 1;

    /// <summary>Whether buttons and other controls in the group can be used.</summary>
    public bool Interactable { get; set; } = true;

    /// <summary>Whether the pointer can hit elements of the group. Otherwise it reaches what is behind them.</summary>
    public bool BlocksHits { get; set; } = true;

    /// <summary>Whether the controls of an object can be used. A group on the object or any of its ancestors can disable them.</summary>
    public static bool AllowsInput(SceneObject? target)
    {
        for (; target != null; target = target.Parent)
        {
            if (target.Rectangle?.Group is { Enabled: true, Interactable: false })
                return false;
        }
        return true;
    }

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        Rectangle.Group = this;
    }

    internal override void Detach() => Rectangle.Group = null;
}
