using Logging;
using Taloran.Client.App;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The steps of the tutorial. The battles up to <see cref="ThirdMatch"/> need no server.</summary>
public enum TutorialStep
{
    Started = -1,
    FirstMatch = 0,
    SecondMatch = 1,
    ThirdMatch = 2,
    InputName = 3,
    OpenChest = 4,
    UpgradeCard = 5,
    FirstBattle = 6,
    Completed = int.MaxValue,
}

/// <summary>The player's progress in the tutorial, which is stored on this device.</summary>
public sealed class TutorialCache : MetagameCache
{
    /// <summary>The type of the first chest.</summary>
    public const string FirstChest = "tutorial";

    private const string LogTag = "TutorialCache";
    private const string CurrentStepKey = "TutorialCurrentStep";

    public TutorialStep CurrentStep { get; private set; } = ReadStep();

    public bool TutorialDone => CurrentStep == TutorialStep.Completed;

    public bool TutorialOfflineDone => CurrentStep > TutorialStep.ThirdMatch;

    public bool HasCompletedStep(TutorialStep step) => step < CurrentStep;

    /// <summary>Continues with the next step. Has no effect if the player is at another step.</summary>
    public void CompleteStep(TutorialStep step, Action? onCompletion = null)
    {
        if (step != CurrentStep)
        {
            Logger.LogWarn(LogTag, $"Ignoring Tutorial::CompleteStep for [{step}]");
            return;
        }
        Logger.LogInfo(LogTag, $"Completed step [{step}]");
        var next = GetNextStep(step);
        Analytics.CompleteTutorialStep(step);
        Analytics.StartTutorialStep(next);
        SaveStep(next);
        onCompletion?.Invoke();
        NotifyObservers();
    }

    /// <summary>
    /// Moves the player to the step that fits what they have, in case responses were lost. Otherwise, the tutorial could wait for
    /// something impossible.
    /// </summary>
    /// <param name="hasChest">Whether the player still has to open the first chest.</param>
    /// <param name="canUpgrade">Whether the player can upgrade a card.</param>
    public void Recover(bool hasChest, bool canUpgrade)
    {
        if (CurrentStep is < TutorialStep.OpenChest or TutorialStep.Completed)
            return;
        var step = hasChest ? TutorialStep.OpenChest : CurrentStep == TutorialStep.OpenChest ? TutorialStep.UpgradeCard : CurrentStep;
        if (step == TutorialStep.UpgradeCard && !canUpgrade)
            step = TutorialStep.FirstBattle;
        if (step != CurrentStep)
            SaveStep(step);
    }

    public void Skip()
    {
        if (!TutorialDone)
            SaveStep(GetNextStep(CurrentStep));
    }

    public void Finish() => SaveStep(TutorialStep.Completed);

    public void Reset() => SaveStep(TutorialStep.Started);

    private static TutorialStep GetNextStep(TutorialStep step) => step.Next();

    private static TutorialStep ReadStep()
    {
        var text = EnvPlayerPrefs.GetString(CurrentStepKey, nameof(TutorialStep.Started));
        if (Enum.TryParse<TutorialStep>(text, out var step) && Enum.IsDefined(step))
            return step;
        Logger.LogWarn(LogTag, $"Unknown tutorial step [{text}]; restarting the tutorial.");
        return TutorialStep.Started;
    }

    private void SaveStep(TutorialStep step)
    {
        CurrentStep = step;
        EnvPlayerPrefs.SetString(CurrentStepKey, $"{step}");
        EnvPlayerPrefs.Save();
        if (TutorialDone)
            Analytics.TutorialFunnelComplete();
    }
}
