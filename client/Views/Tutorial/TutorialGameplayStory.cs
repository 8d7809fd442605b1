using System.Numerics;
using Engine.Interface;
using Taloran.Client.App;
using Taloran.Client.Game.Input;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Bots;

namespace Taloran.Client.Views.Tutorial;

/// <summary>A story that is told in a battle: what its scripts show, ask and do there.</summary>
public abstract class TutorialGameplayStory<T> : TutorialStory<T> where T : struct, Enum
{
    /// <summary>Where on the screen texts are, from 0 to 1: over the player's own terrains.</summary>
    private const float DefaultHeight = 0.64f;

    /// <summary>How near to a terrain a text may come, and to the screen's edge.</summary>
    private const float TextDistance = 0.19f;
    private const float EdgeMargin = 0.14f;

    // At the lower edge lies the bar with the player's gold.
    private const float BarHeight = 0.17f;

    private const float CharacterTime = 3;
    private const float ActionTime = 2;
    private const float DragTime = 2;
    private const float OrderTime = 8;
    private const int PlentyOfTroops = 10;

    private static readonly Vector2 TerrainHole = new(330, 250);
    private static readonly Vector2 CardHole = new(104, 114);
    private static readonly Vector2 ButtonHole = new(230, 140);

    private readonly HashSet<string> _milestones = [];
    private TerrainMandala? _mandala;

    protected TutorialGameplayStory(T start, string tutorialStep, LocalGameplay gameplay, TutorialGameplayViewController viewController)
        : base(start, tutorialStep, viewController.CancellationToken)
    {
        (Gameplay, ViewController) = (gameplay, viewController);
        var input = viewController.View.Controller;
        input.OnMandalaOpened += mandala => _mandala = mandala;
        input.OnBuildRequested += OnBuilt;
        input.OnMovementRequested += OnTroopsSent;
        input.OnLevelUpRequested += _ => GoToOrResume(null);
        input.OnBuildError += OnBuildError;
        gameplay.OnFinished += _ => OnFinished();
    }

    protected LocalGameplay Gameplay { get; }

    protected TutorialGameplayViewController ViewController { get; }

    /// <summary>The player's side.</summary>
    protected PlayerEntity Home => Gameplay.HomePlayer!;

    /// <summary>What the player has ordered, and where.</summary>
    protected List<(BuildingData Building, TerrainEntity Terrain)> Buildings { get; } = [];

    /// <summary>Whether the player has troops, or soon will.</summary>
    protected bool HasArmy => Home.TroopCount > 0 || IsTraining;

    // Hints halt the battle, and nobody wants that in the middle of an attack.
    private bool IsFighting => Gameplay.Simulation.State.FindByTeam<TroopEntity>(Team.Home).Any(static troop => troop.TroopStatus != TroopStatus.Idle);

    private bool IsTraining => Gameplay.State.CountByTeam<BarrackEntity>(Team.Home) > 0;

    /// <summary>The first building of a kind that a side's deck offers.</summary>
    protected TBuilding FirstCard<TBuilding>(Team team, Tier tier = Tier.Tier1) where TBuilding : BuildingData =>
        Cards<TBuilding>(team).First(data => data.RequiredTier == tier);

    /// <summary>All buildings of a kind that a side's deck offers.</summary>
    protected IEnumerable<TBuilding> Cards<TBuilding>(Team team) where TBuilding : BuildingData =>
        Gameplay.Match.GetPlayer(team).Profile.Deck.BuildingCards.Select(static card => card.CardData.Data).OfType<TBuilding>();

    protected TerrainEntity FindTerrain(string nodeId) => Gameplay.Finder.Get(nodeId).Terrain!;

    protected bool Holds(string nodeId) => FindTerrain(nodeId).ControllingTeam == Team.Home;

    /// <summary>Whether the player has fewer troops than one barracks trains: too few to attack with. New ones have some time to appear.</summary>
    protected bool NeedsTroops(BarrackData barrack) => TimeInStep > OrderTime && Home.TroopCount < barrack.SpawnAmount && !IsTraining;

    /// <summary>Lets the player build only these buildings; none lifts the restriction.</summary>
    protected void EnableBuildings(params BuildingData[] buildings) => Gameplay.Validator.AllowBuildings(buildings);

    protected bool CanBuild(BuildingData building) => Home.Gold >= building.Cost.Amount;

    /// <summary>Whether the build menu of a terrain is open on which a building can stand.</summary>
    protected bool CheckOpenedMandala(BuildingData building) =>
        _mandala is { Opened: true } && (building is not CollectorData collector || _mandala.Terrain.Entity.HasResource(collector.CollectionResource.Type));

    /// <summary>Whether the player has done nothing for a number of seconds and no hint is shown yet.</summary>
    protected bool NeedsHint(float seconds) => TimeInStep > seconds && !ViewController.ShowingHand && !IsFighting;

    /// <summary>Lets the marshal speak; the story goes on when the player has read it.</summary>
    protected void ShowCharacter(string text, T next) => ShowCharacter(text, GoToLater(next));

    protected void ShowCharacter(string text, Action continued) => ViewController.ShowCharacter(text, CharacterTime, continued);

    /// <summary>Explains something; the story goes on when the player has read it.</summary>
    /// <param name="isMilestone">Whether this is a step of the funnel in analytics.</param>
    protected void ShowAction(string text, T next, bool isMilestone = true) => ViewController.ShowAction(DefaultHeight, text, ActionTime, GoToLater(next, isMilestone));

    /// <summary>Says what the player shall do.</summary>
    /// <param name="building">What it is about, or null.</param>
    protected void ShowGuideline(string text, BuildingData? building = null, float height = DefaultHeight) =>
        ViewController.ShowGuideline(height, text, Home.Profile.Deck.BuildingCards.Select(static card => card.CardData).FirstOrDefault(card => card.Data == building));

    /// <summary>Says what the player shall do, unless that is being said already: a quick player comes to a step before the last one has said it.</summary>
    protected void ShowGuidelineOnce(string text, BuildingData building, float height = DefaultHeight)
    {
        if (!ViewController.IsShowingTip(text))
            ShowGuideline(text, building, height);
    }

    /// <summary>When the player hesitates, points at a terrain where a building is possible.</summary>
    /// <param name="text">What is said with it, if that is not being said already.</param>
    /// <param name="preferred">The node to point at if it is possible there; else one with buildings of the player.</param>
    protected void ShowTerrainHandInstruction(BuildingData building, float after, string? text = null, string? preferred = null)
    {
        if (!NeedsHint(after) || FindBuildTerrain(building, preferred) is not { } terrain)
            return;
        if (text != null)
            ShowGuideline(text, building);
        ShowOverlayInstruction(() => GetScreenPosition(terrain.Position), TerrainHole, RelayOverlayPanel.Shape.Circle, null);
    }

    /// <summary>When the player hesitates, points at a building's card in the open menu.</summary>
    protected void ShowCardHandInstruction(BuildingData building, float after, string? text = null)
    {
        if (!NeedsHint(after) || !CanBuild(building) || _mandala?.Cards.FirstOrDefault(card => card.CardData.Data == building) is not { } card)
            return;
        if (text != null)
            ShowGuideline(text, building);
        ShowOverlayInstruction(() => card.Rectangle.Bounds.Centre, CardHole, RelayOverlayPanel.Shape.Rectangle, card.Clicked);
    }

    /// <summary>Points at the button that researches the next tier.</summary>
    protected void ShowTierUpgradeInstruction(string text)
    {
        ShowGuideline(text);
        var button = ViewController.View.TierUpgrade.Rectangle!;
        ShowOverlayInstruction(() => button.Bounds.Centre, ButtonHole, RelayOverlayPanel.Shape.Rectangle, ViewController.View.Controller.RequestTierUpgrade);
    }

    /// <summary>When the player hesitates, halts the battle and shows how to drag the largest group to a node.</summary>
    /// <param name="target">Chooses the node for the terrain from which they go.</param>
    /// <param name="atOnce">Whether the text comes as soon as there are troops, and not only with the hand.</param>
    protected void ShowMovementHandInstruction(Func<TerrainEntity, string> target, float after, string text, bool atOnce = false)
    {
        var needsHint = NeedsHint(after);
        if (!needsHint && (!atOnce || ViewController.IsShowingTip(text)))
            return;
        if (FindTerrainWithHighestTroops() is not { } from || FindTerrain(target(from)) is var to && to.NodeId == from.NodeId)
            return;
        var (start, end) = (GetScreenHeight(from.Position), GetScreenHeight(to.Position));
        ShowGuideline(text, height: end + TextDistance + EdgeMargin < 1 ? end + TextDistance : Math.Max(start - TextDistance, BarHeight));
        if (!needsHint)
            return;
        Gameplay.Simulation.Pause();
        ViewController.ShowHand(() => GetScreenPosition(from.Troops.Centroid()), () => GetScreenPosition(to.Position), DragTime);
    }

    protected void HideHand()
    {
        ViewController.HideHand();
        if (Gameplay.Status == GameplayStatus.Running)
            Gameplay.Simulation.Resume();
    }

    /// <summary>Takes away all that the story shows, and lets the battle go on.</summary>
    protected void HideHints()
    {
        HideHand();
        ViewController.HideTip();
    }

    /// <summary>Shows the battle's displays, which are hidden while the marshal introduces it.</summary>
    protected void ShowDisplays()
    {
        ViewController.View.ShowCommand();
        ViewController.View.ShowIntroduction(null);
    }

    /// <summary>Puts troops of one of the enemy's barracks on nodes.</summary>
    protected void SpawnEnemies(BarrackData barrack, int amount, params string[] nodes)
    {
        foreach (var node in nodes)
            Bot().ScheduleSpawnAt(barrack.SpawnEntity.Key, amount, node);
    }

    /// <summary>Lets all enemies that stand on one terrain march to another.</summary>
    protected void Attack(TerrainEntity from, TerrainEntity to) =>
        Bot().Move([.. Gameplay.Simulation.State.FindByTeam<TroopEntity>(Team.Visitor).Where(from.Contains)], to);

    /// <summary>Lets gold come fast while the player lacks it for the next building, and slowly when there are troops enough.</summary>
    /// <param name="haste">How much faster than usual it comes to those who lack it.</param>
    protected void PaceGoldProduction(int cost, float haste) => MultiplyGoldProduction(
        Home.TroopCount >= PlentyOfTroops ? 0.4f
        : Home.Gold < cost ? haste
        : Home.Gold < 2 * cost - 1 ? 1
        : 0.8f);

    protected void MultiplyGoldProduction(float multiplier)
    {
        foreach (var collector in Gameplay.Simulation.State.Get<CollectorEntity>())
            collector.CollectionDurationMultiplier = 1 / multiplier;
    }

    /// <summary>Funnel analytics: reports that the player has done something for the first time in this battle.</summary>
    protected void SendToFunnel(string milestone)
    {
        if (_milestones.Add(milestone))
            Analytics.SendTutorialStoryStepToFunnel(TutorialStep, milestone);
    }

    protected override void OnStepChanged() => ViewController.View.InputEnabled = !Current.LocksField;

    private float GetScreenHeight(Vector3 position) => GetScreenPosition(position).Y / ViewController.View.Host.Display.Size.Y;

    private static Vector2 GetScreenPosition(Vector3 position) => MainCamera.Find().ToScreen(position);

    private TutorialBotBehaviour Bot() => Gameplay.Simulation.State.Get<PlayerEntity>().GetComponent<TutorialBotBehaviour>()!;

    private Action GoToLater(T next, bool isMilestone = true)
    {
        var step = CurrentStep;
        return () =>
        {
            if (isMilestone)
                SendToFunnel(step);
            Set(next);
        };
    }

    private TerrainEntity? FindBuildTerrain(BuildingData building, string? preferred) => Gameplay.State.FindByTeam<TerrainEntity>(Team.Home)
        .Where(terrain => Gameplay.Validator.ValidateBuild(Team.Home, new BuildActionData(building.Key, terrain.NodeId)))
        .OrderByDescending(terrain => terrain.NodeId == preferred)
        .ThenByDescending(static terrain => terrain.HasBuildings())
        .FirstOrDefault();

    /// <summary>The player's terrain with the most troops, or null when there are none on any.</summary>
    private TerrainEntity? FindTerrainWithHighestTroops()
    {
        var highest = Gameplay.Simulation.State.FindByTeam<TerrainEntity>(Team.Home).MaxBy(static terrain => terrain.Troops.Count);
        return highest?.Troops.Count > 0 ? highest : null;
    }

    private void ShowOverlayInstruction(Func<Vector2> position, Vector2 size, RelayOverlayPanel.Shape shape, Action? callback)
    {
        Gameplay.Simulation.Pause();
        ViewController.ShowHandWithOverlay(position, size, shape, () =>
        {
            HideHand();
            callback?.Invoke();
        });
    }

    private void OnBuilt(TerrainEntity terrain, BuildingData building)
    {
        Buildings.Add((building, terrain));
        GoToOrResume(Current.Built?.Invoke(building, terrain));
        if (building is CollectorData)
            SendToFunnel("BuiltCollector");
        else if (building is BarrackData)
            SendToFunnel("BuiltBarracks");
    }

    private void OnTroopsSent(IReadOnlyList<TroopEntity> troops, IReadOnlyList<TerrainEntity> path)
    {
        GoToOrResume(Current.Sent?.Invoke(path[^1]));
        SendToFunnel("MovedTroops");
        if (path[^1].NodeId == Gameplay.Match.Map.Graph.GetCastleNodes(Team.Visitor).First().Id)
            SendToFunnel("SentTroopsToEnemyCastle");
    }

    private void GoToOrResume(T? next)
    {
        if (next is { } step)
        {
            Set(step);
            return;
        }
        // Resumes the battle when the player did something else than a hint asked for.
        if (Gameplay.Simulation.Clock.Running)
            return;
        HideHints();
        ResetStepTime();
    }

    /// <summary>Closes a menu in which nothing is possible while the player cannot touch the field to leave it.</summary>
    private void OnBuildError(BuildValidation validation)
    {
        if (Current.LocksField && validation is { MissingResource: null, Result: not BuildValidation.Reason.Forbidden })
            ViewController.View.Controller.HideMandala();
    }

    private void OnFinished()
    {
        CancelStart();
        HideHints();
    }
}
