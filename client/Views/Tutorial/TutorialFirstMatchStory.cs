using Taloran.Client.Game.Controllers;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;
using Step = Taloran.Client.Views.Tutorial.TutorialFirstMatchStoryStep;

namespace Taloran.Client.Views.Tutorial;

public enum TutorialFirstMatchStoryStep
{
    Introduction,
    EnemyCastle,
    Terrains,
    SelectTerrainToBuildCollector,
    BuildCollector,
    GoldCollection,
    Training,
    SelectTerrainToBuildBarrack,
    BuildBarrack,
    MoveTroops,
    WaitingToAttack,
    SelectEnemyTerrainToBuildBarrack,
    BuildBarrackOnEnemyTerrain,
    AttackCastle,
    WaitingToFinish,
}

/// <summary>The first battle teaches the goal, how to earn gold, and how to train and move troops.</summary>
public sealed class TutorialFirstMatchStory(string tutorialStep, LocalGameplay gameplay, TutorialGameplayViewController viewController)
    : TutorialGameplayStory<Step>(Step.Introduction, tutorialStep, gameplay, viewController)
{
    private const float ReadingTime = 4;
    private const string EnemyBase = "n4";
    private const string Outpost = "n3";

    private CollectorData _collector = null!;
    private BarrackData _barrack = null!;

    protected override void Setup()
    {
        _collector = FirstCard<CollectorData>(Team.Home);
        _barrack = FirstCard<BarrackData>(Team.Home);

        Add(Step.Introduction, new()
        {
            LocksField = true,
            Begin = () => ShowCharacter("Welcome to Bramble Taloran!\nAre you ready to become a master strategist?", Step.EnemyCastle),
            End = () =>
            {
                ShowHud();
                SpawnEnemies(FirstCard<BarrackData>(Team.Visitor), 4, Outpost, EnemyBase);
            },
        });
        Add(Step.EnemyCastle, new()
        {
            LocksField = true,
            Begin = () =>
            {
                ShowAction("Our goal is to destroy the enemy castle!", Step.Terrains);
                EnemyCastle.Highlight();
            },
            End = () =>
            {
                HideHints();
                EnemyCastle.RemoveHighlight();
            },
        });
        Add(Step.Terrains, new()
        {
            LocksField = true,
            Begin = () =>
            {
                ShowAction("Your territories are marked with a blue flag.", Step.SelectTerrainToBuildCollector);
                ForOwnTerrains(static terrain => terrain.Highlight(1, 1.2f));
            },
            End = () =>
            {
                HideHints();
                ForOwnTerrains(static terrain => terrain.RemoveHighlight(3));
            },
        });

        Add(Step.SelectTerrainToBuildCollector, new()
        {
            Begin = AskForCollector,
            Loop = () => ShowTerrainHandInstruction(_collector, after: 6),
            Check = () => CheckOpenedMandala(_collector) ? Step.BuildCollector : null,
            Built = (building, _) => building == _collector ? Step.GoldCollection : null,
            End = HideHand,
        });
        Add(Step.BuildCollector, new()
        {
            LocksField = true,
            Begin = AskForCollector,
            Loop = () => ShowCardHandInstruction(_collector, after: 5),
            Check = () => CheckOpenedMandala(_collector) ? null : Step.SelectTerrainToBuildCollector,
            Built = (building, _) => building == _collector ? Step.GoldCollection : null,
            End = HideHints,
        });
        Add(Step.GoldCollection, new()
        {
            Begin = () =>
            {
                ShowGuideline("Mining Camps increase your gold income!", _collector);
                ViewController.View.HighlightGold();
            },
            Check = () => TimeInStep > ReadingTime && CanBuild(_barrack) ? Step.Training : null,
            End = () =>
            {
                HideHints();
                ViewController.View.RemoveGoldHighlight();
            },
        });

        Add(Step.Training, new()
        {
            Begin = () => ShowAction("We have enough gold to train military units!", Step.SelectTerrainToBuildBarrack, isMilestone: false),
            Check = () => CheckOpenedMandala(_barrack) ? Step.SelectTerrainToBuildBarrack : null,
            Built = (building, _) => building == _barrack ? Step.MoveTroops : null,
            End = HideHints,
        });
        Add(Step.SelectTerrainToBuildBarrack, new()
        {
            Begin = AskForTroops,
            Loop = () => ShowTerrainHandInstruction(_barrack, after: 6),
            Check = () => CheckOpenedMandala(_barrack) ? Step.BuildBarrack : null,
            Built = (building, _) => building == _barrack ? Step.MoveTroops : null,
            End = HideHand,
        });
        Add(Step.BuildBarrack, new()
        {
            LocksField = true,
            Begin = AskForTroops,
            Loop = () => ShowCardHandInstruction(_barrack, after: 5),
            Check = () => CheckOpenedMandala(_barrack) ? null : Step.SelectTerrainToBuildBarrack,
            Built = (building, _) => building == _barrack ? Step.MoveTroops : null,
            End = HideHints,
        });

        Add(Step.MoveTroops, new()
        {
            Begin = () => ShowGuideline("Your warriors are in training. They will soon be ready!", _barrack),
            Loop = () => ShowMovementHandInstruction(static _ => Outpost, after: 12, "Now drag your troops to attack the enemy!", atOnce: true),
            Sent = target => target.NodeId == EnemyBase ? Step.WaitingToFinish : target.ControllingTeam != Team.Home ? Step.WaitingToAttack : null,
            End = HideHints,
        });
        Add(Step.WaitingToAttack, new()
        {
            Check = () => TimeInStep > 15 || Holds(Outpost) ? Step.AttackCastle : null,
            Built = (building, _) => building == _barrack ? Step.AttackCastle : null,
            Sent = static target => target.NodeId == EnemyBase ? Step.WaitingToFinish : null,
        });
        Add(Step.SelectEnemyTerrainToBuildBarrack, new()
        {
            Begin = AskForMoreTroops,
            Loop = () => ShowTerrainHandInstruction(_barrack, after: 6, preferred: Outpost),
            Check = () => CheckOpenedMandala(_barrack) ? Step.BuildBarrackOnEnemyTerrain : null,
            Built = (building, _) => building == _barrack ? Step.AttackCastle : null,
            End = HideHand,
        });
        Add(Step.BuildBarrackOnEnemyTerrain, new()
        {
            LocksField = true,
            Begin = AskForMoreTroops,
            Loop = () => ShowCardHandInstruction(_barrack, after: 5),
            Check = () => CheckOpenedMandala(_barrack) ? null : Step.SelectEnemyTerrainToBuildBarrack,
            Built = (building, _) => building == _barrack ? Step.AttackCastle : null,
            End = HideHints,
        });
        Add(Step.AttackCastle, new()
        {
            Loop = () => ShowMovementHandInstruction(static _ => EnemyBase, after: 15, "Let's attack the enemy castle!"),
            Check = () => NeedsTroops(_barrack) ? Step.SelectEnemyTerrainToBuildBarrack : null,
            Sent = static target => target.NodeId == EnemyBase ? Step.WaitingToFinish : null,
            End = HideHints,
        });
        Add(Step.WaitingToFinish, new()
        {
            Check = () => !HasArmy ? Step.SelectEnemyTerrainToBuildBarrack : TimeInStep > 30 ? Step.AttackCastle : null,
        });
    }

    protected override void Loop() => PaceGoldProduction(_barrack.Cost.Amount, speed: 8);

    private void AskForCollector() => ShowGuidelineOnce("Select a territory and build a Mining Camp!", _collector);

    private void AskForTroops() => ShowGuidelineOnce("Select a territory and train some warriors!", _barrack);

    private void AskForMoreTroops() => ShowGuidelineOnce("Train more warriors to attack the enemy castle!", _barrack, height: 0.85f);

    private CastleController EnemyCastle => Gameplay.VisitorCastle!.GetComponent<CastleController>()!;

    private void ForOwnTerrains(Action<TerrainController> action)
    {
        foreach (var terrain in Gameplay.State.FindByTeam<TerrainEntity>(Team.Home).GetAllComponents<TerrainController>())
            action(terrain);
    }
}
