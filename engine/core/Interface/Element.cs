using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A component that belongs to an area on the screen; the object gets one if it has none yet.</summary>
[PlacedBy(typeof(Rectangle))]
public abstract class Element : Component
{
    public Rectangle Rectangle => Object.Rectangle!;
}
