using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>A dropped object and the slot where it was dropped.</summary>
public readonly record struct DropContext(int SlotIndex, SceneObject DroppedObject);

/// <summary>A drop target that accepts dragged objects while there is room for them.</summary>
public sealed class InputDropHandler : Element, IDropHandler
{
    public int Index { get; set; }

    /// <summary>Whether the capacity is unlimited.</summary>
    public bool DynamicCapacity { get; set; }

    /// <summary>The object whose children count towards <see cref="Capacity"/>, or null for this object.</summary>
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
