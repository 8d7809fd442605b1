using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Marks the object in which the previews of dragged cards move.</summary>
public sealed class DraggableArea : Element;
