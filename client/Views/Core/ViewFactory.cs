using Engine;
using Engine.Content;
using Engine.Scenes;

namespace Taloran.Client.Views.Core;

/// <summary>Makes the pieces that screens are filled with: cells, list items, badges.</summary>
public sealed class ViewFactory(ContentLibrary library)
{
    /// <summary>Makes a piece from its template and answers the component on its root.</summary>
    public T Create<T>(string template, SceneObject? parent = null) where T : Component =>
        EngineHost.Current!.Instantiate(library.Template(template), parent: parent).Get<T>()
        ?? throw new ArgumentException($"Template '{template}' has no {typeof(T).Name}.", nameof(template));
}
