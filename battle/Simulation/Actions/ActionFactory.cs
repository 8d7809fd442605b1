/*
 * Gives each kind of battle action a creation method that passes on the id, tick, team and data of
 * a request together with the services this kind works with, so callers need to supply none of
 * them. The entity dataset, the entity factory and the state are there from construction, whereas
 * the validator and the path finder arrive later through Bind. An action receives whatever the two
 * fields hold at the moment of its creation.
 */
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Factory;

/// <summary>Creates the actions of one battle and injects their dependencies.</summary>
public sealed class ActionFactory(EntityDataset entityDataset, EntityFactory entityFactory, SimulationState state)
{
    /// <summary>
    /// Keeps the field non-null until Bind is called.
    /// </summary>
    private IActionValidator _validator = new NullActionValidator();
    /// <summary>
    /// Null until Bind, so an action that takes the path finder would be given null if it were
    /// created earlier.
    /// </summary>
    private PathFinder _finder = null!;

    /// <summary>
    /// Sets the validator and the path finder for all actions that are created from now on. Call this before the battle starts
    /// accepting actions.
    /// </summary>
    public void Bind(IActionValidator validator, PathFinder finder)
    {
        _validator = validator;
        _finder = finder;
    }

    public MoveAction CreateMoveAction(int id, int tick, Team team, MoveActionData data) =>
        new(id, tick, team, data, _validator, entityFactory, state, _finder);

    public BuildAction CreateBuildAction(int id, int tick, Team team, BuildActionData data) =>
        new(id, tick, team, data, _validator, entityDataset, entityFactory, state, _finder);

    public RallyAction CreateRallyAction(int id, int tick, Team team, RallyActionData data) =>
        new(id, tick, team, data, _validator, _finder);

    public CancelRallyAction CreateCancelRallyAction(int id, int tick, Team team, CancelRallyActionData data) =>
        new(id, tick, team, data, _validator, _finder);

    public GiveUpAction CreateGiveUpAction(int id, int tick, Team team, GiveUpActionData data) =>
        new(id, tick, team, data, _validator, state);

    public TierUpgradeAction CreateTierUpgradeAction(int id, int tick, Team team, TierUpgradeActionData data) =>
        new(id, tick, team, data, _validator, state);

    public LevelUpgradeAction CreateLevelUpgradeAction(int id, int tick, Team team, LevelUpgradeActionData data) =>
        new(id, tick, team, data, _validator, state);

    public SpawnAction CreateSpawnAction(int id, int tick, Team team, SpawnActionData data) =>
        new(id, tick, team, data, _validator, entityDataset, entityFactory, state, _finder);

    public SendMessageAction CreateSendMessageAction(int id, int tick, Team team, SendMessageActionData data) =>
        new(id, tick, team, data, _validator, state);

    /// <summary>
    /// The only action created without a validator, so Bind has no influence on it.
    /// </summary>
    public CheatAction CreateCheatAction(int id, int tick, Team team, CheatActionData data) => new(id, tick, team, data, state);
}
