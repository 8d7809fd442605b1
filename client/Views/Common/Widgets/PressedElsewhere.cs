using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Tells when the player presses something that lies outside its object, as menus want to know that close then.</summary>
public sealed class PressedElsewhere : Component
{
    /// <summary>What opens and closes the menu by itself.</summary>
    [Authored(Optional = true)] private SceneObject? _opener;

    public event Action? Left;

    protected override void OnEnabled() => Host.Interface.Pointer.Pressed += OnPressed;

    protected override void OnDisabled() => Host.Interface.Pointer.Pressed -= OnPressed;

    private void OnPressed(Graphic? target)
    {
        for (var part = target?.Object; part != null; part = part.Parent)
        {
            if (part == Object || part == _opener)
                return;
        }
        Left?.Invoke();
    }
}
