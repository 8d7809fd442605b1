using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Marks the area in which the previews of dragged objects move.</summary>
public sealed class DraggableArea : Element;
