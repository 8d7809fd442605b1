using Engine;
using Engine.Content;
using Engine.Scenes;

namespace Taloran.Client.Views.Core;

/// <summary>Creates the parts of screens, such as cells, list items and badges.</summary>
public sealed class ViewFactory(ContentLibrary library)
{
    /// <summary>Creates a part from its template and returns the component on its root.</summary>
    public T Create<T>(string template, SceneObject? parent = null) where T : Component =>
        EngineHost.Current!.Instantiate(library.Template(template), parent: parent).Get<T>()
        ?? throw new ArgumentException($"Template '{template}' has no {typeof(T).Name}.", nameof(template));
}
