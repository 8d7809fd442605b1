using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A component of an object with an area on the screen. If the object does not have one yet, it is added.</summary>
[PlacedBy(typeof(Rectangle))]
public abstract class Element : Component
{
    public Rectangle Rectangle => Object.Rectangle!;
}
