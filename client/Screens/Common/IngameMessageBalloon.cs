using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Common;

/// <summary>A speech balloon for what players tell each other in battle.</summary>
public sealed class IngameMessageBalloon : Element
{
    private const float PopTime = 0.3f;
    private const float HoldTime = 1.2f;

    [Authored]
    private Text _label = null!;

    /// <param name="position">The pixel at which the balloon stands.</param>
    public void Show(IngameMessage message, Vector2 position)
    {
        Host.Tweens.Stop(Object);
        _label.Content = message.Content();
        Object.ActiveSelf = true;
        Object.Position = new Vector3(position, 0);
        Object.LocalScale = Vector3.Zero;
        Host.Tweens.Sequence(Object)
            .Append(Object.TweenScale(Vector3.One, PopTime).With(Ease.BackOut))
            .Wait(HoldTime)
            .Append(Object.TweenScale(Vector3.Zero, PopTime).With(Ease.BackIn));
    }
}
