using Engine.Content;
using Taloran.Client.Data;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>The popup with the outcome and the rewards of a battle.</summary>
public sealed class ResultsViewController(Template template) : CloseableViewController<ResultsView>(template)
{
    private bool _setupRewards;

    /// <summary>Raised when the player closes the popup, after its closing animation.</summary>
    public event Action? OnMenuAction;

    public void SetupResult(GameplayResult result) => View.SetResult(result);

    /// <summary>Shows the rewards that are not null.</summary>
    /// <param name="slotsFull">Whether there was no free slot for the chest.</param>
    /// <param name="limited">Whether the reward is smaller because the player has reached a daily limit.</param>
    public void SetupReward(int? score, int? soft, int? hard, bool slotsFull, ChestData? chest, CardData? card, bool limited = false)
    {
        _setupRewards = true;
        if (score is { } trophies)
            View.Score = trophies;
        if (soft != null)
            View.Soft = soft;
        if (hard != null)
            View.Hard = hard;
        if (limited)
            View.SetupSoftLimit();
        if (slotsFull)
            View.SetupFullSlots();
        else if (chest != null)
            View.SetupChest(chest);
        if (card != null)
            View.Card = card;
        View.HideWaitingRewards();
    }

    protected override void OnPresent()
    {
        View.OnMenuAction += NextHandler;
        if (!_setupRewards)
            View.ShowWaitingRewards();
    }

    protected override void OnDismiss() => View.OnMenuAction -= NextHandler;

    private void NextHandler() => Close(() => OnMenuAction?.Invoke());
}
