using Taloran.Client.Views.Tutorial;
using Taloran.Shared.Game.Model;
using Step = Taloran.Client.Tests.Examples.FlagsStoryStep;

namespace Taloran.Client.Tests.Examples;

public enum FlagsStoryStep
{
    Flags,
    SelectTerrainToBuildCollector,
}

public sealed class FlagsStory(string tutorialStep, LocalGameplay gameplay, TutorialGameplayViewController viewController)
    : TutorialGameplayStory<Step>(Step.Flags, tutorialStep, gameplay, viewController)
{
    protected override void Setup()
    {
        Add(Step.Flags, new()
        {
            LocksField = true,
            Begin = () => ShowAction("A red flag means trouble.", Step.SelectTerrainToBuildCollector),
            End = HideHints,
        });
    }
}
