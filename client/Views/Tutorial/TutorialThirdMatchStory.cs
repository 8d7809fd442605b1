using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Step = Taloran.Client.Views.Tutorial.TutorialThirdMatchStoryStep;

namespace Taloran.Client.Views.Tutorial;

public enum TutorialThirdMatchStoryStep
{
    Introduction,
    SelectTerrainToBuildCollector,
    BuildCollector,
    SelectTerrainToBuildTier1Barrack,
    BuildTier1Barrack,
    AttackEnemy,
    WaitTroopsToDie,
    UpgradeToTier2,
    SelectTerrainToBuildTier2Barrack,
    BuildTier2Barrack,
    ConquerEnemyTerritory,
    WaitingEnemyTerritoryConquest,
    CrushEnemy,
    WaitingToFinish,
}

/// <summary>The third battle: the enemy is too strong for the player's first attack, so the player unlocks stronger troops.</summary>
public sealed class TutorialThirdMatchStory(string tutorialStep, LocalGameplay gameplay, TutorialGameplayViewController viewController)
    : TutorialGameplayStory<Step>(Step.Introduction, tutorialStep, gameplay, viewController)
{
    private const float HintTime = 10;
    private const string EnemyBase = "n6";
    private const string EnemyLeft = "n5";
    private const string EnemyRight = "n4";
    private const string OwnLeft = "n3";

    private CollectorData _collector = null!;
    private BarrackData _tier1Barrack = null!;
    private BarrackData _tier2Barrack = null!;
    private bool _showsTierUpgrade;

    private bool HoldsEnemyTerritory => Holds(EnemyLeft) || Holds(EnemyRight);

    private bool CanUpgradeTier => Gameplay.Validator.ValidateTierUpgrade(Team.Home, default);

    public override void Finish(Action callback) =>
        ShowCharacter("Congratulations, your training is over. Now test yourself in Multiplayer Battles!", callback);

    protected override void Setup()
    {
        _collector = FirstCard<CollectorData>(Team.Home);
        _tier1Barrack = FirstCard<BarrackData>(Team.Home);
        _tier2Barrack = FirstCard<BarrackData>(Team.Home, Tier.Tier2);
        // Shows the button that upgrades the tier as soon as the player tries to build something of a higher tier.
        ViewController.View.Controller.OnBuildError += validation => _showsTierUpgrade |= validation.Result == BuildValidation.Reason.TierLocked;

        Add(Step.Introduction, new()
        {
            LocksField = true,
            Begin = () => ShowCharacter("You learn fast.\nNow show me you can defeat a stronger enemy.", Step.SelectTerrainToBuildCollector),
            End = () =>
            {
                ShowHud();
                SpawnEnemies(FirstCard<BarrackData>(Team.Visitor), 12, EnemyLeft, EnemyRight);
            },
        });

        // Steps that the player already knows.
        Add(Step.SelectTerrainToBuildCollector, new()
        {
            Loop = () => ShowTerrainHandInstruction(_collector, HintTime),
            Check = () => CheckOpenedMandala(_collector) ? Step.BuildCollector : null,
            Built = AfterCollector,
            End = HideHand,
        });
        Add(Step.BuildCollector, new()
        {
            Loop = () => ShowCardHandInstruction(_collector, HintTime),
            Check = () => CheckOpenedMandala(_collector) ? null : Step.SelectTerrainToBuildCollector,
            Built = AfterCollector,
            End = HideHand,
        });
        Add(Step.SelectTerrainToBuildTier1Barrack, new()
        {
            Loop = () => ShowTerrainHandInstruction(_tier1Barrack, HintTime),
            Check = () => CheckOpenedMandala(_tier1Barrack) ? Step.BuildTier1Barrack : null,
            Built = static (building, _) => building is BarrackData ? Step.AttackEnemy : null,
            End = HideHand,
        });
        Add(Step.BuildTier1Barrack, new()
        {
            Loop = () => ShowCardHandInstruction(_tier1Barrack, HintTime),
            Check = () => CheckOpenedMandala(_tier1Barrack) ? null : Step.SelectTerrainToBuildTier1Barrack,
            Built = static (building, _) => building is BarrackData ? Step.AttackEnemy : null,
            End = HideHand,
        });

        // The first attack, which is meant to fail.
        Add(Step.AttackEnemy, new()
        {
            Loop = () => ShowMovementHandInstruction(ChooseTarget, after: 11, "Now! Let's catch him off guard!"),
            Check = () => NeedsTroops(_tier1Barrack) ? Step.UpgradeToTier2 : null,
            Sent = static target => target.ControllingTeam == Team.Visitor ? Step.WaitTroopsToDie : null,
            End = HideHints,
        });
        Add(Step.WaitTroopsToDie, new()
        {
            Check = () => TimeInStep > 16 || Home.TroopCount == 0 ? Step.UpgradeToTier2 : null,
        });

        // Unlocking and training stronger troops.
        Add(Step.UpgradeToTier2, new()
        {
            Begin = () => _showsTierUpgrade = true,
            Loop = () =>
            {
                if (!CanUpgradeTier)
                    MultiplyGoldProduction(14);
                else if (NeedsHint(2))
                    ShowTierUpgradeInstruction("The enemy is well defended. Let’s unlock stronger troops.");
            },
            Check = () => Home.HasTier(Tier.Tier2) ? Step.SelectTerrainToBuildTier2Barrack : null,
            End = HideHints,
        });
        Add(Step.SelectTerrainToBuildTier2Barrack, new()
        {
            Loop = () => ShowTerrainHandInstruction(_tier2Barrack, HintTime, "Now let's build a Catapult and crush his army!"),
            Check = () => CheckOpenedMandala(_tier2Barrack) ? Step.BuildTier2Barrack : null,
            Built = (building, _) => building == _tier2Barrack ? Step.ConquerEnemyTerritory : null,
            End = HideHints,
        });
        Add(Step.BuildTier2Barrack, new()
        {
            Loop = () => ShowCardHandInstruction(_tier2Barrack, after: 1, "Now let's build a Catapult and crush his army!"),
            Check = () => CheckOpenedMandala(_tier2Barrack) ? null : Step.SelectTerrainToBuildTier2Barrack,
            Built = (building, _) => building == _tier2Barrack ? Step.ConquerEnemyTerritory : null,
            End = HideHints,
        });

        // The attack with stronger troops, repeated until the castle falls.
        Add(Step.ConquerEnemyTerritory, new()
        {
            Loop = () => ShowMovementHandInstruction(ChooseTarget, after: 15, "Let's conquer the enemy territory!"),
            Check = () => HoldsEnemyTerritory ? Step.CrushEnemy : NeedsTroops(_tier2Barrack) ? Step.SelectTerrainToBuildTier2Barrack : null,
            Sent = static target => target.ControllingTeam == Team.Visitor ? Step.WaitingEnemyTerritoryConquest : null,
            End = HideHints,
        });
        Add(Step.WaitingEnemyTerritoryConquest, new()
        {
            Check = () => HoldsEnemyTerritory ? Step.CrushEnemy : !HasArmy || TimeInStep > 30 ? Step.ConquerEnemyTerritory : null,
            Sent = static target => target.NodeId == EnemyBase ? Step.WaitingToFinish : null,
        });
        Add(Step.CrushEnemy, new()
        {
            Loop = () => ShowMovementHandInstruction(static _ => EnemyBase, after: 15, "Let's attack the enemy castle!"),
            Check = () => NeedsTroops(_tier2Barrack) ? Step.SelectTerrainToBuildTier2Barrack : null,
            Sent = static target => target.NodeId == EnemyBase ? Step.WaitingToFinish : null,
            End = HideHints,
        });
        Add(Step.WaitingToFinish, new()
        {
            Check = () => !HasArmy || TimeInStep > 30 ? Step.CrushEnemy : null,
        });
    }

    protected override void Loop()
    {
        // Hides the button that upgrades the tier until the player needs it.
        if (!_showsTierUpgrade)
            ViewController.View.TierUpgradeActive = false;
        if (!Home.HasTier(Tier.Tier2))
            PaceGoldProduction(_tier1Barrack.Cost.Amount, speed: 10);
        else
            PaceGoldProduction(_tier2Barrack.Cost.Amount, speed: 16);
    }

    private Step? AfterCollector(BuildingData building, TerrainEntity terrain) =>
        building != _collector ? null : HasArmy ? Step.AttackEnemy : Step.SelectTerrainToBuildTier1Barrack;

    private static string ChooseTarget(TerrainEntity from) => from.NodeId == OwnLeft ? EnemyLeft : EnemyRight;
}
