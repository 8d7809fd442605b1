using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Starts the battles of the tutorial, which need no server.</summary>
public static class TutorialMatch
{
    /// <param name="step">A tutorial step that is a battle.</param>
    public static void Start(SceneWireframe wireframe, BattleFactories battles, TutorialStep step)
    {
        var gameplay = battles.Gameplays.CreateTutorialGameplay(battles.Matches.CreateTutorial((int)step));
        if (!Configurations.Base.DisableLocalGameplayAnalytics)
            ReportOrders(gameplay);
        wireframe.PresentTutorial(step, gameplay);
    }

    /// <summary>Reports to analytics whether the player's orders are carried out.</summary>
    private static void ReportOrders(LocalGameplay gameplay)
    {
        if (gameplay.Scheduler is not LocalActionScheduler scheduler)
            return;
        scheduler.ActionScheduled += static action => Analytics.ActionScheduled(action.Id, action.Team, action.AsText());
        scheduler.ActionConfirmed += static action => Analytics.ActionConfirmed(action.Id, action.Team);
        scheduler.ActionCanceled += static (action, reason) => Analytics.ActionCanceled(action.Id, action.Team, reason);
    }
}
