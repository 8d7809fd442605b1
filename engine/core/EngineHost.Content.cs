using Engine.Content;
using Engine.Scenes;

namespace Engine;

public sealed partial class EngineHost
{
    /// <summary>Makes an instance of a template; all its creation hooks have run when this returns.</summary>
    public SceneObject Instantiate(Template template, Scene? scene = null, SceneObject? parent = null)
    {
        using var _ = Enter();
        var made = template.Make(parent?.Scene ?? scene ?? MainScene, parent);
        made.Complete();
        return made;
    }
}
