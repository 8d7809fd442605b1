using System.Numerics;
using Engine.Interface;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Tutorial;

namespace Taloran.Client.Tests;

/// <summary>A patient new player who only follows the tutorial's hints and taps on buttons such as CONTINUE.</summary>
public sealed class HintFollower(TestWindow game)
{
    private const double LookInterval = 0.5;

    private static readonly string[] Buttons = ["CONTINUE", "ACCEPT", "Tap to turn the next card", "Tap to continue", "BATTLE"];

    // Long enough to see the tutorial's hand show a whole drag, in seconds.
    private const double DragTime = 2.7;

    /// <summary>Raised just before the player taps or drags.</summary>
    public event Action? Acting;

    /// <summary>Follows the hints until a condition is met. Fails if that takes too long.</summary>
    public void FollowUntil(Func<bool> condition, double within)
    {
        var end = game.Host.Time + within;
        for (game.Run(LookInterval); !condition(); game.Run(LookInterval))
        {
            var views = game.FindAll<View>().Select(static view => view.GetType().Name);
            var texts = game.FindAll<Text>().Select(static text => text.Content);
            Assert.True(game.Host.Time < end, $"Timed out after {within} seconds. Seen: {string.Join(", ", views.Concat(texts))}");
            Follow();
        }
    }

    private void Follow()
    {
        if (game.FindAll<RelayOverlayPanel>() is [{ } overlay])
        {
            if (overlay.Object.Get<CanvasGroup>() is { Alpha: 1, BlocksHits: true })
                Tap(overlay.HoleObject.Rectangle!.Bounds.Centre);
        }
        else if (game.FindAll<TutorialHand>() is [{ } hand])
        {
            if (hand.Object.Get<CanvasGroup>()!.Alpha == 1)
                Imitate(hand);
        }
        else if (Buttons.Select(game.Find).FirstOrDefault(static target => target != null && CanvasGroup.AllowsInput(target)) is { } invitation)
            Tap(invitation.Rectangle!.Bounds.Centre);
    }

    private void Tap(Vector2 position)
    {
        Acting?.Invoke();
        game.Tap(position);
    }

    /// <summary>Copies the hand: taps where it taps or, if it moves, drags from its start to its end.</summary>
    private void Imitate(TutorialHand hand)
    {
        var (from, to, longest) = (Vector2.Zero, Vector2.Zero, 0f);
        var last = GetPosition(hand);
        for (var time = 0.0; time < DragTime; time += 0.1)
        {
            game.Run(0.1);
            var next = GetPosition(hand);
            if (Vector2.Distance(last, next) > longest)
                (from, to, longest) = (next, last, Vector2.Distance(last, next));
            last = next;
        }
        if (longest == 0)
        {
            Tap(last);
            return;
        }
        Acting?.Invoke();
        game.Drag(from, to, 0.4);
    }

    private static Vector2 GetPosition(TutorialHand hand) => new(hand.Object.Position.X, hand.Object.Position.Y);
}
