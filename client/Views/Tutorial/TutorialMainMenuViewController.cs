using Engine.Content;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Replaces the home page until the player has won the battles of the tutorial.</summary>
public sealed class TutorialMainMenuViewController(Template template, SceneWireframe wireframe, TutorialCache tutorialCache, BattleFactories battles)
    : RootViewController<TutorialMainMenuView>(template, wireframe)
{
    protected override void OnPresent()
    {
        View.SetupStep((int)tutorialCache.CurrentStep);
        View.BattleButtonAction += () => TutorialMatch.Start(Wireframe, battles, tutorialCache.CurrentStep);
    }
}
