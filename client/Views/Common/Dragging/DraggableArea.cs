using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Marks the object over which cards are dragged.</summary>
public sealed class DraggableArea : Element;
