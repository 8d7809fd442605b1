using Taloran.Client.Metagame.Cache;

namespace Taloran.Client.Tests;

/// <summary>New players learn the game by doing what they are told.</summary>
public sealed class TutorialTests : IDisposable
{
    private readonly TestGame _game = new();

    [Theory]
    [InlineData(TutorialStep.FirstMatch)]
    [InlineData(TutorialStep.SecondMatch)]
    [InlineData(TutorialStep.ThirdMatch)]
    public void Whoever_does_what_he_is_told_wins(TutorialStep step)
    {
        var tutorial = _game.EnterHome(TestAccount.CreateNew, step).Caches.TutorialCache;
        _game.Wireframe.PresentTutorialMainMenu();
        _game.Run(0.5);
        _game.Tap("BATTLE");

        new Pupil(_game).FollowUntil(() => tutorial.HasCompletedStep(step), within: 500);

        Assert.Empty(_game.Errors);
    }

    public void Dispose() => _game.Dispose();
}
