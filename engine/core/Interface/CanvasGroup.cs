using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Fades and locks an object with all below it.</summary>
public sealed class CanvasGroup : Element
{
    public float Alpha { get; set; } = 1;

    /// <summary>Whether buttons and fields in the group can be used.</summary>
    public bool Interactable { get; set; } = true;

    /// <summary>Whether the group is in the way of the pointer; else a touch reaches what lies behind.</summary>
    public bool BlocksHits { get; set; } = true;

    /// <summary>Whether nothing above an object locks it.</summary>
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
