using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>What was dropped, and where.</summary>
public readonly record struct DropContext(int SlotIndex, SceneObject DroppedObject);

/// <summary>Drop target: takes dragged objects while there is room for them.</summary>
public sealed class InputDropHandler : Element, IDropHandler
{
    public int Index { get; set; }

    /// <summary>Whether there is always room.</summary>
    public bool DynamicCapacity { get; set; }

    /// <summary>The object whose children are counted, if not the own one.</summary>
    public SceneObject? Proxy { get; set; }

    public int Capacity { get; set; } = 1;

    public event Action<DropContext>? DropSignal;

    public SceneObject DropParent => Proxy ?? Object;

    public bool IsMaxCapacity => !DynamicCapacity && DropParent.Children.Count >= Capacity;

    public void OnDropped(PointerEvent drop)
    {
        if (!IsMaxCapacity && drop.Dragged != null)
            DropSignal?.Invoke(new DropContext(Index, drop.Dragged));
    }
}
