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

/// <summary>The base of stories for tutorial battles. Its methods give hints and influence the battle.</summary>
public abstract class TutorialGameplayStory<T> : TutorialStory<T> where T : struct, Enum
{
    /// <summary>
    /// The default position of messages on the screen, from 0 at the bottom to 1. It is above the player's own terrains.
    /// </summary>
    private const float DefaultHeight = 0.64f;

    // The distance between a message and a terrain, as a fraction of the screen's height.
    private const float TextDistance = 0.19f;

    // The minimum distance between a message and the top of the screen, as a fraction of the screen's height.
    private const float EdgeMargin = 0.14f;

    // The height of the bar with the player's gold, as a fraction of the screen's height. Messages stay above the bar.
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

    protected PlayerEntity Home => Gameplay.HomePlayer!;

    /// <summary>The buildings that the player has ordered, and where.</summary>
    protected List<(BuildingData Building, TerrainEntity Terrain)> Buildings { get; } = [];

    /// <summary>Whether the player has troops or is training some.</summary>
    protected bool HasArmy => Home.TroopCount > 0 || IsTraining;

    // Whether any of the player's troops are moving or fighting. Hints wait until this is over because they pause the battle.
    private bool IsFighting => Gameplay.Simulation.State.FindByTeam<TroopEntity>(Team.Home).Any(static troop => troop.TroopStatus != TroopStatus.Idle);

    private bool IsTraining => Gameplay.State.CountByTeam<BarrackEntity>(Team.Home) > 0;

    /// <summary>Returns the first building of the given type and tier in a team's deck.</summary>
    protected TBuilding FirstCard<TBuilding>(Team team, Tier tier = Tier.Tier1) where TBuilding : BuildingData =>
        Cards<TBuilding>(team).First(data => data.RequiredTier == tier);

    /// <summary>Returns all buildings of the given type in a team's deck.</summary>
    protected IEnumerable<TBuilding> Cards<TBuilding>(Team team) where TBuilding : BuildingData =>
        Gameplay.Match.GetPlayer(team).Profile.Deck.BuildingCards.Select(static card => card.CardData.Data).OfType<TBuilding>();

    protected TerrainEntity FindTerrain(string nodeId) => Gameplay.Finder.Get(nodeId).Terrain!;

    protected bool Holds(string nodeId) => FindTerrain(nodeId).ControllingTeam == Team.Home;

    /// <summary>
    /// Whether the player has fewer troops than one barracks trains, and is not training any. False at the start of a step, because
    /// new troops take some time to appear.
    /// </summary>
    protected bool NeedsTroops(BarrackData barrack) => TimeInStep > OrderTime && Home.TroopCount < barrack.SpawnAmount && !IsTraining;

    /// <summary>Restricts the player to the given buildings. If there are none, the restriction ends.</summary>
    protected void EnableBuildings(params BuildingData[] buildings) => Gameplay.Validator.AllowBuildings(buildings);

    protected bool CanBuild(BuildingData building) => Home.Gold >= building.Cost.Amount;

    /// <summary>Whether a build menu is open on a terrain that is suitable for the building.</summary>
    protected bool CheckOpenedMandala(BuildingData building) =>
        _mandala is { Opened: true } && (building is not CollectorData collector || _mandala.Terrain.Entity.HasResource(collector.CollectionResource.Type));

    /// <summary>
    /// Whether the step has lasted longer than the given number of seconds, the player's troops are idle, and no hand is visible.
    /// </summary>
    protected bool NeedsHint(float seconds) => TimeInStep > seconds && !ViewController.ShowingHand && !IsFighting;

    /// <summary>Shows a message from the marshal. The story continues when the player has read it.</summary>
    protected void ShowCharacter(string text, T next) => ShowCharacter(text, GoToLater(next));

    protected void ShowCharacter(string text, Action onContinue) => ViewController.ShowCharacter(text, CharacterTime, onContinue);

    /// <summary>Shows an explanation. The story continues when the player has read it.</summary>
    /// <param name="isMilestone">Whether analytics counts this step as a milestone.</param>
    protected void ShowAction(string text, T next, bool isMilestone = true) =>
        ViewController.ShowAction(DefaultHeight, text, ActionTime, GoToLater(next, isMilestone));

    /// <summary>Shows an instruction until it is hidden or replaced.</summary>
    /// <param name="building">The building that the text is about, or null.</param>
    protected void ShowGuideline(string text, BuildingData? building = null, float height = DefaultHeight) =>
        ViewController.ShowGuideline(
            height, text, Home.Profile.Deck.BuildingCards.Select(static card => card.CardData).FirstOrDefault(card => card.Data == building));

    /// <summary>Shows an instruction unless it is already visible.</summary>
    protected void ShowGuidelineOnce(string text, BuildingData building, float height = DefaultHeight)
    {
        if (!ViewController.IsShowingTip(text))
            ShowGuideline(text, building, height);
    }

    /// <summary>If the player needs a hint, pauses the battle and points at a terrain where the building can be built.</summary>
    /// <param name="text">The instruction that appears with the hand, or null to show only the hand.</param>
    /// <param name="preferred">The node to point at if the building can be built there. Otherwise, prefers terrains that already
    /// have buildings.</param>
    protected void ShowTerrainHandInstruction(BuildingData building, float after, string? text = null, string? preferred = null)
    {
        if (!NeedsHint(after) || FindBuildTerrain(building, preferred) is not { } terrain)
            return;
        if (text != null)
            ShowGuideline(text, building);
        ShowOverlayInstruction(() => GetScreenPosition(terrain.Position), TerrainHole, RelayOverlayPanel.Shape.Circle, null);
    }

    /// <summary>If the player needs a hint and can afford the building, pauses the battle and points at the card.</summary>
    protected void ShowCardHandInstruction(BuildingData building, float after, string? text = null)
    {
        if (!NeedsHint(after) || !CanBuild(building) || _mandala?.Cards.FirstOrDefault(card => card.CardData.Data == building) is not { } card)
            return;
        if (text != null)
            ShowGuideline(text, building);
        ShowOverlayInstruction(() => card.Rectangle.Bounds.Centre, CardHole, RelayOverlayPanel.Shape.Rectangle, card.Clicked);
    }

    /// <summary>Pauses the battle and points at the button that upgrades the tier.</summary>
    protected void ShowTierUpgradeInstruction(string text)
    {
        ShowGuideline(text);
        var button = ViewController.View.TierUpgrade.Rectangle!;
        ShowOverlayInstruction(() => button.Bounds.Centre, ButtonHole, RelayOverlayPanel.Shape.Rectangle, ViewController.View.Controller.RequestTierUpgrade);
    }

    /// <summary>
    /// If the player needs a hint, pauses the battle and shows how to drag the largest group of troops to a node.
    /// </summary>
    /// <param name="target">Chooses the node, given the terrain where the troops are.</param>
    /// <param name="atOnce">Whether to show the text as soon as there are troops, instead of together with the hand.</param>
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

    /// <summary>Hides all hints and resumes the battle.</summary>
    protected void HideHints()
    {
        HideHand();
        ViewController.HideTip();
    }

    /// <summary>Shows the HUD, which is hidden while the marshal introduces the battle.</summary>
    protected void ShowHud()
    {
        ViewController.View.ShowCommand();
        ViewController.View.ShowIntroduction(null);
    }

    /// <summary>Places the given number of enemy troops on each of the nodes.</summary>
    protected void SpawnEnemies(BarrackData barrack, int amount, params string[] nodes)
    {
        foreach (var node in nodes)
            Bot().ScheduleSpawnAt(barrack.SpawnEntity.Key, amount, node);
    }

    /// <summary>Sends all enemy troops from one terrain to another.</summary>
    protected void Attack(TerrainEntity from, TerrainEntity to) =>
        Bot().Move([.. Gameplay.Simulation.State.FindByTeam<TroopEntity>(Team.Visitor).Where(from.Contains)], to);

    /// <summary>
    /// Slows down gold production if the player has plenty of troops or gold. Otherwise, speeds it up while they cannot afford the
    /// next building.
    /// </summary>
    /// <param name="speed">The speed of gold production while the player cannot afford the next building, relative to normal.</param>
    protected void PaceGoldProduction(int cost, float speed) => MultiplyGoldProduction(
        Home.TroopCount >= PlentyOfTroops ? 0.4f
        : Home.Gold < cost ? speed
        : Home.Gold < 2 * cost - 1 ? 1
        : 0.8f);

    protected void MultiplyGoldProduction(float multiplier)
    {
        foreach (var collector in Gameplay.Simulation.State.Get<CollectorEntity>())
            collector.CollectionDurationMultiplier = 1 / multiplier;
    }

    /// <summary>Reports a milestone to funnel analytics, but only once per battle.</summary>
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

    /// <summary>Returns the player's terrain with the most troops, or null if no terrain has any.</summary>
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
        if (Gameplay.Simulation.Clock.Running)
            return;
        // A hint has paused the battle, but the player did something else.
        HideHints();
        ResetStepTime();
    }

    /// <summary>
    /// While the field is locked, players cannot close the build menu. This method closes it after most rejected orders.
    /// </summary>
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
