/*
 * Runs the second tutorial battle as a graph of steps, which Setup registers with callbacks that
 * return the next step, or null when they choose none. The usual path goes from two collectors and
 * a barrack through an enemy attack to the conquest of a terrain and the assault on the enemy
 * base. Building is split into pairs of steps, one for the terrain and one for the card, and
 * closing the mandala leads back to the first of the pair. The Built and Sent callbacks let a
 * quick player skip hints, while lost troops or long waits lead back to earlier steps.
 */
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;
using Step = Taloran.Client.Views.Tutorial.TutorialSecondMatchStoryStep;

namespace Taloran.Client.Views.Tutorial;

/// <summary>
/// The members follow the usual path, but their order decides nothing: the callbacks in Setup
/// choose each transition.
/// </summary>
public enum TutorialSecondMatchStoryStep
{
    Introduction,
    SelectTerrainToBuildFirstCollector,
    BuildFirstCollector,
    SelectTerrainToBuildSecondCollector,
    BuildSecondCollector,
    SelectTerrainToBuildBarrack,
    BuildBarrack,
    ReceiveFirstAttack,
    ConquerEnemyTerritory,
    WaitingEnemyTerritoryConquest,
    AttackCastle,
    WaitingToFinish,
}

/// <summary>
/// The second battle: the player repeats what the first one taught and is attacked. Most hints only appear if the player hesitates.
/// </summary>
public sealed class TutorialSecondMatchStory(string tutorialStep, LocalGameplay gameplay, TutorialGameplayViewController viewController)
    : TutorialGameplayStory<Step>(Step.Introduction, tutorialStep, gameplay, viewController)
{
    /// <summary>
    /// Delays the terrain hints and also gates the change to the card steps, so a player who opens
    /// the mandala sooner is not put into a step that locks the field.
    /// </summary>
    private const float HintTime = 12;
    private const string EnemyBase = "n6";
    private const string EnemyLeft = "n5";
    private const string EnemyRight = "n4";
    private const string OwnLeft = "n3";

    private CollectorData _collector = null!;
    private BarrackData _barrack = null!;
    /// <summary>
    /// Null until AttackPlayer has chosen a target, and never reset. AfterBarrack relies on this to
    /// start the attack only once.
    /// </summary>
    private TerrainEntity? _attackedTerrain;

    private bool HoldsEnemyTerritory => Holds(EnemyLeft) || Holds(EnemyRight);

    protected override void Setup()
    {
        _collector = FirstCard<CollectorData>(Team.Home);
        _barrack = FirstCard<BarrackData>(Team.Home);

        Add(Step.Introduction, new()
        {
            LocksField = true,
            Begin = () => ShowCharacter(
                "Now show me what you learned.\nGather some gold, then send some troops to attack.", Step.SelectTerrainToBuildFirstCollector),
            End = () =>
            {
                ShowHud();
                SpawnEnemies(FirstCard<BarrackData>(Team.Visitor), 4, EnemyLeft, EnemyRight);
                SpawnEnemies(Cards<BarrackData>(Team.Visitor).Last(), 4, EnemyBase);
            },
        });

        // Earning gold on two terrains.
        Add(Step.SelectTerrainToBuildFirstCollector, new()
        {
            Loop = () => ShowTerrainHandInstruction(_collector, HintTime, "Select a territory and build a Mining Camp!"),
            Check = () => TimeInStep > HintTime && CheckOpenedMandala(_collector) ? Step.BuildFirstCollector : null,
            Built = (building, _) => building == _collector ? Step.SelectTerrainToBuildSecondCollector : null,
            End = HideHints,
        });
        // Both steps of the pair handle Built, because the player can build before or after the
        // card hint takes over.
        Add(Step.BuildFirstCollector, new()
        {
            LocksField = true,
            Loop = () => ShowCardHandInstruction(_collector, after: 5),
            Check = () => CheckOpenedMandala(_collector) ? null : Step.SelectTerrainToBuildFirstCollector,
            Built = (building, _) => building == _collector ? Step.SelectTerrainToBuildSecondCollector : null,
            End = HideHints,
        });
        // CanBuild is required here as well, so that the player is not moved into the locked card
        // step while the collector cannot be built.
        Add(Step.SelectTerrainToBuildSecondCollector, new()
        {
            Loop = () => ShowTerrainHandInstruction(_collector, HintTime, "Let's collect more gold.\nBuild a second mining camp!"),
            Check = () => TimeInStep > HintTime && CheckOpenedMandala(_collector) && CanBuild(_collector) ? Step.BuildSecondCollector : null,
            Built = AfterFirstCollector,
            End = HideHints,
        });
        Add(Step.BuildSecondCollector, new()
        {
            LocksField = true,
            Loop = () => ShowCardHandInstruction(_collector, after: 0),
            Check = () => CheckOpenedMandala(_collector) ? null : Step.SelectTerrainToBuildSecondCollector,
            Built = AfterFirstCollector,
            End = HideHints,
        });

        // Training troops to repel the enemy's attack.
        Add(Step.SelectTerrainToBuildBarrack, new()
        {
            Loop = () => ShowTerrainHandInstruction(_barrack, HintTime, "Select a territory and train some units!"),
            Check = () => TimeInStep > HintTime && CheckOpenedMandala(_barrack) && CanBuild(_barrack) ? Step.BuildBarrack : null,
            Built = AfterBarrack,
            End = HideHints,
        });
        Add(Step.BuildBarrack, new()
        {
            LocksField = true,
            Loop = () => ShowCardHandInstruction(_barrack, after: 5),
            Check = () => CheckOpenedMandala(_barrack) ? null : Step.SelectTerrainToBuildBarrack,
            Built = AfterBarrack,
            End = HideHints,
        });
        // The attack starts after a delay of 2, and until then the comparisons with the attacked
        // terrain cannot succeed. The time limit of 12 + 7 = 19 moves the story on even if the
        // player never defends.
        Add(Step.ReceiveFirstAttack, new()
        {
            Begin = () => DelayAction(2, AttackPlayer),
            Loop = () =>
            {
                // Loop runs repeatedly, so the check for a visible tip keeps the message from
                // being created again each time.
                if (HasTroopsOnAttackedTerrain(Team.Visitor) && !ViewController.ShowingTip)
                    ShowGuideline("The enemy is attacking us! Send some troops!");
            },
            Check = () => HasTroopsOnAttackedTerrain(Team.Home) || TimeInStep > HintTime + 7 ? Step.ConquerEnemyTerritory : null,
            Built = (building, terrain) => building is BarrackData && terrain == _attackedTerrain ? Step.ConquerEnemyTerritory : null,
            Sent = target => target == _attackedTerrain ? Step.ConquerEnemyTerritory : null,
            End = HideHints,
        });

        // Attacking until the castle falls.
        Add(Step.ConquerEnemyTerritory, new()
        {
            Loop = () => ShowMovementHandInstruction(
                static from => from.NodeId == OwnLeft ? EnemyLeft : EnemyRight, after: 15, "Let's conquer the enemy territory!"),
            Check = () => HoldsEnemyTerritory ? Step.AttackCastle : NeedsTroops(_barrack) ? Step.SelectTerrainToBuildBarrack : null,
            Sent = static target => target.NodeId is EnemyBase or EnemyLeft or EnemyRight ? Step.WaitingEnemyTerritoryConquest : null,
            End = HideHints,
        });
        // Shows no hint while the troops march. If the army is lost or 30 passes without a
        // conquest, the previous step resumes, and its Check asks for a new barrack if troops are
        // needed.
        Add(Step.WaitingEnemyTerritoryConquest, new()
        {
            Check = () => HoldsEnemyTerritory ? Step.AttackCastle : !HasArmy || TimeInStep > 30 ? Step.ConquerEnemyTerritory : null,
        });
        Add(Step.AttackCastle, new()
        {
            Loop = () => ShowMovementHandInstruction(static _ => EnemyBase, after: 15, "Let's attack the enemy castle!"),
            Check = () => NeedsTroops(_barrack) ? Step.SelectTerrainToBuildBarrack : null,
            Sent = static target => target.NodeId == EnemyBase ? Step.WaitingToFinish : null,
            End = HideHints,
        });
        // No step follows. The view controller stops continuing the story once the battle is no
        // longer running; until then, a failed assault leads back to AttackCastle.
        Add(Step.WaitingToFinish, new()
        {
            Check = () => !HasArmy || TimeInStep > 30 ? Step.AttackCastle : null,
        });
    }

    protected override void Loop() => PaceGoldProduction(_barrack.Cost.Amount, speed: 8);

    /// <summary>
    /// Serves both steps for the second collector. With a collector on A, a barrack on B skips the
    /// second collector and starts the attack, but a barrack on A itself changes nothing.
    /// </summary>
    private Step? AfterFirstCollector(BuildingData building, TerrainEntity terrain)
    {
        if (building == _collector)
            return HasArmy ? Step.ReceiveFirstAttack : Step.SelectTerrainToBuildBarrack;
        return building is BarrackData && terrain != Buildings[0].Terrain ? Step.ReceiveFirstAttack : null;
    }

    /// <summary>
    /// Accepts any barrack card, not only the one in the hint. A barrack built after the attack,
    /// for example to replace lost troops, leads straight back to the conquest.
    /// </summary>
    private Step? AfterBarrack(BuildingData building, TerrainEntity terrain) =>
        building is not BarrackData ? null : _attackedTerrain == null ? Step.ReceiveFirstAttack : Step.ConquerEnemyTerritory;

    /// <summary>Attacks a terrain where the player has built, but if possible not the one with the barracks.</summary>
    private void AttackPlayer()
    {
        // Find yields an entry with a null terrain if nothing matches. Without a barrack, the
        // first building's terrain is therefore the target; if all buildings share the barrack's
        // terrain, the fallback picks that one.
        var barrack = Buildings.Find(static order => order.Building is BarrackData).Terrain;
        _attackedTerrain = Buildings.Find(order => order.Terrain != barrack).Terrain ?? barrack;
        Attack(FindTerrain(_attackedTerrain.NodeId == OwnLeft ? EnemyLeft : EnemyRight), _attackedTerrain);
    }

    private bool HasTroopsOnAttackedTerrain(Team team) => _attackedTerrain is { } terrain && Gameplay.State.FindByTeam<TroopEntity>(team).Any(terrain.Contains);
}
