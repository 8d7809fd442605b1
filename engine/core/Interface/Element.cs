using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A component that belongs to an area on the screen; the object gets one if it has none yet.</summary>
public abstract class Element : Component
{
    public Rectangle Rectangle => Object.Rectangle!;

    internal override void Attach(SceneObject owner)
    {
        if (owner.Rectangle == null)
            owner.Add(new Rectangle());
        base.Attach(owner);
    }
}
