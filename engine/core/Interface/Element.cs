using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A component of the user interface. Its object needs a <see cref="Interface.Rectangle"/>, which is added automatically if it is missing.</summary>
[PlacedBy(typeof(Rectangle))]
public abstract class Element : Component
{
    public Rectangle Rectangle => Object.Rectangle!;
}
