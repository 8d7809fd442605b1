using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Presentation;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Model;

/// <summary>The common base of local and remote sessions.</summary>
public abstract class BaseGameplay : IGameplay
{
    private const string MapSceneName = "Map";

    private readonly CancellationTokenSource _cancellation = new();
    private RefereeEntity? _referee;
    private PlayerEntity? _homePlayer;
    private PlayerEntity? _visitorPlayer;
    private CastleEntity? _homeCastle;
    private CastleEntity? _visitorCastle;
    private ResourceGeneratorEntity? _homeGoldGenerator;
    private ResourceGeneratorEntity? _homeFoodGenerator;
    private ResourceGeneratorEntity? _visitorGoldGenerator;
    private ResourceGeneratorEntity? _visitorFoodGenerator;
    private bool _unloaded;

    protected BaseGameplay(
        Match match, IPresentationWorld presentation, IActionScheduler scheduler, LocalActionValidator validator, PathFinder finder, Team simulationTeam) =>
        (Match, Presentation, Scheduler, Validator, Finder, SimulationTeam) = (match, presentation, scheduler, validator, finder, simulationTeam);

    public event Action? OnStart;

    public event Action? OnFailedToStart;

    public event Action<GameplayResult>? OnFinished;

    public event Action<Reward?>? OnReward;

    public event Action? OnDisconnected;

    public event Action? OnError;

    public event Action? OnConnectivityWarning;

    public event Action? OnConnectivityRecover;

    public abstract int? Ping { get; }

    public abstract string Id { get; }

    public abstract string SimulationVersion { get; }

    public abstract int LatestTick { get; }

    public GameplayStatus Status { get; private set; }

    public PresentationState State => Presentation.State;

    public IPresentationWorld Presentation { get; }

    public Team SimulationTeam { get; }

    public IActionScheduler Scheduler { get; }

    public LocalActionValidator Validator { get; }

    public Match Match { get; }

    public PathFinder Finder { get; }

    public RefereeEntity? Referee => Find(ref _referee, static state => state.FindReferee());

    public PlayerEntity? HomePlayer => Find(ref _homePlayer, static state => state.FindPlayer(Team.Home));

    public PlayerEntity? VisitorPlayer => Find(ref _visitorPlayer, static state => state.FindPlayer(Team.Visitor));

    public CastleEntity? HomeCastle => Find(ref _homeCastle, static state => state.FindCastle(Team.Home));

    public CastleEntity? VisitorCastle => Find(ref _visitorCastle, static state => state.FindCastle(Team.Visitor));

    public ResourceGeneratorEntity? HomeGoldGenerator =>
        Find(ref _homeGoldGenerator, static state => state.FindResourceGenerator(Team.Home, ResourceType.Gold));

    public ResourceGeneratorEntity? HomeFoodGenerator =>
        Find(ref _homeFoodGenerator, static state => state.FindResourceGenerator(Team.Home, ResourceType.Food));

    public ResourceGeneratorEntity? VisitorGoldGenerator =>
        Find(ref _visitorGoldGenerator, static state => state.FindResourceGenerator(Team.Visitor, ResourceType.Gold));

    public ResourceGeneratorEntity? VisitorFoodGenerator =>
        Find(ref _visitorFoodGenerator, static state => state.FindResourceGenerator(Team.Visitor, ResourceType.Food));

    /// <summary>Cancelled when the session is unloaded.</summary>
    protected CancellationToken CancellationToken => _cancellation.Token;

    private bool IsActive => Status is GameplayStatus.Waiting or GameplayStatus.Running;

    public PlayerEntity? Player(Team team) => State.FindPlayer(team);

    public CastleEntity? Castle(Team team) => State.FindCastle(team);

    public void Load()
    {
        // The player may have left before the map was loaded.
        if (_unloaded)
            return;
        var host = EngineHost.Current!;
        if (Match.Map.VisualPrefab is { } field)
            host.Instantiate(field, host.GetScene(MapSceneName)).Get<IPresentationField>()?.Show(Match.Map);
        foreach (var card in Match.Players.SelectMany(static player => player.Profile.Deck.BuildingCards))
        {
            EntityData?[] entities = [card.CardData.Data, (card.CardData.Data as BarrackData)?.SpawnEntity];
            foreach (var prefab in entities.Select(static data => data?.VisualPrefab).OfType<Template>())
                host.Stage.Preload(prefab);
        }
    }

    public abstract void Start();

    public abstract void Stop();

    public virtual void Pause()
    {
    }

    public abstract void Resume();

    public virtual void HealthCheck()
    {
    }

    public void Unload()
    {
        if (_unloaded)
            return;
        _unloaded = true;
        // If the battle is not over yet, tells listeners that the session has ended.
        NotifyDisconnected();
        _cancellation.Cancel();
        EngineHost.Current!.Unload(MapSceneName);
        Presentation.Cleanup();
    }

    protected void NotifyStarted()
    {
        if (!IsActive)
            return;
        Status = GameplayStatus.Running;
        OnStart?.Invoke();
        if (Referee is { } referee)
            referee.OnFinished.Action += NotifyFinished;
    }

    protected void NotifyFailedToStart() => OnFailedToStart?.Invoke();

    protected void NotifyReward(Reward? reward) => OnReward?.Invoke(reward);

    protected void NotifyDisconnected() => Abort(OnDisconnected);

    protected void NotifyError() => Abort(OnError);

    protected void NotifyConnectivityWarning() => OnConnectivityWarning?.Invoke();

    protected void NotifyConnectivityRecover() => OnConnectivityRecover?.Invoke();

    private void NotifyFinished()
    {
        if (!IsActive)
            return;
        Status = GameplayStatus.Finished;
        OnFinished?.Invoke(Referee!.WinnerTeam switch
        {
            Team.Home => GameplayResult.Victory,
            Team.Visitor => GameplayResult.Defeat,
            _ => GameplayResult.Draw,
        });
    }

    private void Abort(Action? listeners)
    {
        if (!IsActive)
            return;
        Status = GameplayStatus.Aborted;
        listeners?.Invoke();
    }

    private T? Find<T>(ref T? cached, Func<State, T?> find) where T : class => cached.Exists() ? cached : cached = find(State);
}
