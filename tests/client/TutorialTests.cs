using System.Numerics;
using Taloran.Client.Metagame.Cache;

namespace Taloran.Client.Tests;

/// <summary>The lessons of the tutorial with players who don't listen.</summary>
public sealed class TutorialTests : IDisposable
{
    private readonly TestGame _game = new();

    [Theory]
    [InlineData(TutorialStep.FirstMatch, 1)]
    [InlineData(TutorialStep.FirstMatch, 2)]
    [InlineData(TutorialStep.SecondMatch, 3)]
    [InlineData(TutorialStep.SecondMatch, 4)]
    [InlineData(TutorialStep.ThirdMatch, 5)]
    [InlineData(TutorialStep.ThirdMatch, 6)]
    public void Whoever_does_everything_wrong_first_wins_too(TutorialStep step, int seed)
    {
        var tutorial = _game.EnterHome(TestAccount.CreateNew, step).Caches.TutorialCache;
        _game.Wireframe.PresentTutorialMainMenu();
        _game.Run(0.5);
        _game.Tap("BATTLE");
        var random = new Random(seed);

        new Pupil(_game).FollowUntil(
            () =>
            {
                // After a while of this everybody looks what the hints say.
                if (_game.Host.Time % 40 < 15)
                    Err(random);
                return tutorial.HasCompletedStep(step);
            },
            within: 900);

        Assert.Empty(_game.Errors);
    }

    public void Dispose() => _game.Dispose();

    /// <summary>Touches anything, in a window that changes.</summary>
    private void Err(Random random)
    {
        switch (random.Next(8))
        {
            case 0:
                _game.Host.Display.Resize(new Vector2(random.Next(300, 1400), random.Next(500, 1000)));
                break;
            case 1:
                _game.Host.Application.SetPaused(true);
                _game.Host.Application.SetPaused(false);
                break;
            case < 4:
                _game.Drag(Somewhere(), Somewhere(), 0.3);
                break;
            default:
                _game.Tap(Somewhere());
                break;
        }

        Vector2 Somewhere() => new Vector2(random.NextSingle(), random.NextSingle()) * _game.Host.Display.Size;
    }
}
