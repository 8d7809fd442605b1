using System.Numerics;
using Engine.Interface;

namespace Taloran.Client.Views.Core;

/// <summary>Calls back whenever the size of its object changes.</summary>
public sealed class ViewUi : Element
{
    private Vector2 _size;

    public Action? DimensionChangeAction { get; set; }

    protected override void OnStarted() => _size = Rectangle.Size;

    protected override void OnLateFrame()
    {
        if (_size == Rectangle.Size)
            return;
        _size = Rectangle.Size;
        DimensionChangeAction?.Invoke();
    }

    protected override void OnDestroyed() => DimensionChangeAction = null;
}
