using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Taloran.Client.Game.Animators;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Common;

/// <summary>A speech balloon for messages between players in a battle.</summary>
public sealed class IngameMessageBalloon : Element
{
    private const float HoldTime = 1.2f;

    [Authored]
    private Text _label = null!;

    /// <param name="position">The position on the screen at which the balloon points, in pixels.</param>
    public void Show(IngameMessage message, Vector2 position)
    {
        _label.Content = message.Content();
        Object.Position = new Vector3(position, 0);
        Object.PopUp(HoldTime);
    }
}
