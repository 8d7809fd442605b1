using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Raises an event when the player presses outside its object, for example to close a menu.</summary>
public sealed class PressedElsewhere : Component
{
    /// <summary>The button that opens and closes the menu. Pressing it does not count.</summary>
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
