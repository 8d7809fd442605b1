using System.Numerics;
using Engine.Interface;
using Taloran.Client.Views.Tutorial;

namespace Taloran.Client.Tests;

/// <summary>A new player with patience, who does what he is told and nothing else.</summary>
public sealed class Pupil(TestWindow game)
{
    private const double Patience = 0.5;

    // Longer than a hand needs to show a drag.
    private const double DragTime = 2.7;

    /// <summary>Follows what is shown until something is so; fails when that takes longer than allowed.</summary>
    public void FollowUntil(Func<bool> condition, double within)
    {
        var end = game.Host.Time + within;
        while (!condition())
        {
            Assert.True(game.Host.Time < end, $"It did not happen within {within} seconds.");
            game.Run(Patience);
            Follow();
        }
    }

    private void Follow()
    {
        if (game.Find("CONTINUE") is { } button && CanvasGroup.Allows(button))
            game.Tap("CONTINUE");
        else if (game.FindAll<RelayOverlayPanel>() is [{ } overlay] && overlay.Object.Get<CanvasGroup>() is { Alpha: 1, BlocksHits: true })
            game.Tap(overlay.HoleObject.Rectangle!.Bounds.Centre);
        else if (game.FindAll<TutorialHand>() is [{ } hand] && hand.Object.Get<CanvasGroup>()!.Alpha == 1)
            Imitate(hand);
    }

    /// <summary>Watches where a hand begins to drag and where it lets go, and does the same.</summary>
    private void Imitate(TutorialHand hand)
    {
        var (from, to, longest) = (Vector3.Zero, Vector3.Zero, 0f);
        var last = hand.Object.Position;
        for (var time = 0.0; time < DragTime; time += 0.1)
        {
            game.Run(0.1);
            var next = hand.Object.Position;
            if (Vector3.Distance(last, next) > longest)
                (from, to, longest) = (next, last, Vector3.Distance(last, next));
            last = next;
        }
        game.Drag(new Vector2(from.X, from.Y), new Vector2(to.X, to.Y), 0.4);
    }
}
