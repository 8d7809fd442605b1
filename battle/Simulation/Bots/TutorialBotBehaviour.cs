using Logging;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Simulation.Bots;

/// <summary>Only acts when a tutorial battle tells it to.</summary>
public sealed class TutorialBotBehaviour : BotBehaviour
{
    private const string LogTag = "TutorialBotBehaviour";

    protected override float DecisionInterval => float.MaxValue;

    /// <summary>Creates troops on a terrain.</summary>
    public void ScheduleSpawnAt(string key, int amount, string nodeId)
    {
        var validation = default(SpawnValidation);
        Scheduler.Schedule(new SpawnActionData(key, nodeId, amount), ref validation);
        if (!validation)
            Logger.LogWarn(LogTag, "Spawn schedule invalid.");
    }

    public void Move(IReadOnlyList<TroopEntity> troops, TerrainEntity target) => TryMoveTo(troops, target);

    protected override void MakeDecision()
    {
    }
}
