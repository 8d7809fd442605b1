using System.Numerics;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Drag and drop: the player drags a translucent preview of the object, which itself does not move.</summary>
public sealed class InputDragHandler : Element, IDragHandler
{
    private const float Opacity = 0.6f;

    private SceneObject? _cloneObject;

    public void OnDragStarted(PointerEvent drag)
    {
        _cloneObject = Object.Parent!.GetAbove<DraggableArea>()!.Object.CreateChild(Object.Name);
        _cloneObject.Add(new CanvasGroup { Alpha = Opacity, BlocksHits = false });
        _cloneObject.Add(new DragPreview { Source = Object });
        var area = _cloneObject.Rectangle!;
        (area.Free, area.Size) = (true, Rectangle.Size);
    }

    public void OnDragged(PointerEvent drag)
    {
        if (_cloneObject != null)
            _cloneObject.Position = new Vector3(drag.Position, 0);
    }

    public void OnDragEnded(PointerEvent drag)
    {
        _cloneObject?.Destroy();
        _cloneObject = null;
    }

    protected override void OnDisabled()
    {
        _cloneObject?.Destroy();
        _cloneObject = null;
    }
}
