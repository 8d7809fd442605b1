/*
 * Sets up and runs a single battle on the engine host that is current when the room is
 * constructed. The constructor instantiates the simulation and creates the two factories; Start
 * then binds the validator and path finder, fills the battlefield, runs the simulation and raises
 * OnStarted. The referee entity ends the battle: its OnFinished leads to Terminate, which reports
 * the winner and stops the simulation. Only Shutdown also cleans up, and the constructor refuses a
 * new room while an earlier simulation can still be found.
 */
using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Navigation;
using Logging;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Binders;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Simulation;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Model;

/// <summary>Runs one battle in this process.</summary>
public sealed class Room : IRoom
{
    private const string LogTag = "Room";

    private readonly GameData _game;
    private readonly EngineHost _host;
    /// <summary>
    /// Neither this flag nor the next is ever reset, so a stopped or shut down room cannot be
    /// started again.
    /// </summary>
    private bool _started;
    private bool _shutDown;

    public Room(GameData game)
    {
        _game = game;
        _host = EngineHost.Current ?? throw new InvalidOperationException("A room can only be created inside a host.");
        // A second battle in the same host would share the clock, and would be unloaded together with the first one.
        if (SimulationWorld.Find() != null)
            throw new InvalidOperationException("The previous battle is still loaded; shut its room down before you start another one.");
        // Comes before the factories because they take its clock and state.
        Simulation = _host.Instantiate(game.SimulationPrefab).Get<SimulationWorld>()!;
        EntityFactory = new EntityFactory(game.EntityDataset, Simulation.Clock);
        ActionFactory = new ActionFactory(game.EntityDataset, EntityFactory, Simulation.State);
    }

    public event Action<Match>? OnStarted;

    public event Action<Team>? OnFinished;

    public event Action? OnStopped;

    public SimulationWorld Simulation { get; }

    public EntityFactory EntityFactory { get; }

    public ActionFactory ActionFactory { get; }

    public void Start(Match match)
    {
        if (_started)
        {
            Logger.LogWarn(LogTag, "Room already started.");
            return;
        }
        // Set before the set-up, so if a step below throws, another call only logs the warning and
        // does not build on a half-filled battlefield.
        _started = true;
        // The state is bound before BuildBattlefield adds the first entity to it.
        BindComponents(match);
        BuildBattlefield(match);
        Simulation.Run();
        OnStarted?.Invoke(match);
        Logger.LogInfo(LogTag, "Started room.");
    }

    public void Stop()
    {
        Simulation.Stop();
        Logger.LogInfo(LogTag, "Stopped room.");
    }

    public void Shutdown()
    {
        if (_shutDown)
            return;
        // Set before the event is raised, so a listener that calls Shutdown again returns at once
        // and OnStopped is raised only once.
        _shutDown = true;
        Simulation.Stop();
        Simulation.Cleanup();
        OnStopped?.Invoke();
        Logger.LogInfo(LogTag, "Shutdown room.");
    }

    /// <summary>
    /// The validator and finder depend on the match, so the action factory gets them here and not
    /// in the constructor. The binder receives the same two instances.
    /// </summary>
    private void BindComponents(Match match)
    {
        var finder = new PathFinder(Simulation.State, match.Map.Graph);
        var validator = new ActionValidator(_game.EntityDataset, Simulation.State, finder, match.Rules);
        ActionFactory.Bind(validator, finder);
        new SimulationEntityBinder(match, EntityFactory, ActionFactory, validator, finder).Bind(Simulation.State);
    }

    // Entities get their ids in the order in which they are added here, so the ids are deterministic.
    private void BuildBattlefield(Match match)
    {
        Simulation.Scene.Navigation.SetField(Utils.WorldBounds.Min, Utils.WorldBounds.Max);
        if (match.Map.Prefab is { } prefab)
            Simulation.World.Move(_host.Instantiate(prefab));
        CreateReferee(match);
        // Adding, removing or moving a step here shifts the ids of all entities after it. The
        // referee comes first, then one terrain per node, then each player's group in the order of
        // match.Players.
        foreach (var node in match.Map.Graph)
            CreateTerrain(match, node);
        foreach (var player in match.Players)
        {
            CreateVisibility(match, player);
            CreateCastle(match, player);
            CreatePlayer(match, player);
            CreateResourceGenerators(match, player);
        }
    }

    private void CreateReferee(Match match)
    {
        var referee = Create<RefereeEntity>(match.Data.Referee);
        referee.Rules = match.Rules;
        // The lambda reads WinnerTeam when the event fires, not now, when no winner is known yet.
        referee.OnFinished.Action += () => Terminate(referee.WinnerTeam);
        Simulation.State.Add(referee);
    }

    private void CreateTerrain(Match match, MapNode node)
    {
        var terrain = Create<TerrainEntity>(match.Map.Terrain);
        terrain.NodeId = node.Id;
        terrain.Position = Utils.WorldFromNormalizedPositionFromCenter(node.NormalizedPosition);
        terrain.ControllingTeam = node.InitialTeam;
        // Resources and slots are copied into new collections, so the entity does not share the
        // map node's own.
        terrain.Resources = [.. node.Resources];
        terrain.SlotsOffset = [.. node.Slots.Select(Utils.WorldFromNormalizedPosition)];
        Simulation.State.Add(terrain);
    }

    private void CreateVisibility(Match match, Player player)
    {
        var area = match.Map.Layout.VisibilityArea;
        // An area of zero or less means the map gives players no visibility entity, which also
        // moves the later ids.
        if (area <= 0)
            return;
        var visibility = EntityFactory.CreateSimulation<VisibilityEntity>();
        visibility.Position = Utils.WorldFromNormalizedPositionFromCenter(Teams.NormalizedOrientation(player.Team));
        // The area is a fraction of the battlefield's Y size: 0.5 gives a field of view of half
        // that size.
        visibility.FieldOfView = Utils.WorldBounds.Size.Y * area;
        visibility.Team = player.Team;
        Simulation.State.Add(visibility);
    }

    private void CreateCastle(Match match, Player player)
    {
        // Throws if the map's layout has no castle for the player's team.
        var layout = match.Map.Layout.Castles.First(entry => entry.Team == player.Team);
        var card = player.Profile.Deck.CastleCard;
        var castle = Create<CastleEntity>(card.CardData.Data);
        castle.Position = PositionAt(match, layout.Node, layout.NormalizedOffset);
        castle.Team = player.Team;
        Simulation.State.Add(castle);
        // The castle is created first because each wall keeps a reference to it. Without wall
        // nodes, the castle stands alone.
        foreach (var node in layout.WallNodes)
        {
            var wall = Create<CastleWallEntity>(card.CardData.WallData);
            wall.NodeId = node;
            wall.Position = PositionAt(match, node, layout.WallNormalizedOffset);
            wall.Team = player.Team;
            wall.Castle = castle;
            Simulation.State.Add(wall);
        }
    }

    private void CreatePlayer(Match match, Player player)
    {
        var entity = Create<PlayerEntity>(player.Data);
        entity.Team = player.Team;
        entity.TierUpgrade = match.Rules.TierUpgrade;
        entity.Profile = player.Profile;
        foreach (var resource in match.Rules.Resources)
            entity.SetResource(resource);
        Simulation.State.Add(entity);
    }

    /// <summary>
    /// Creates one generator per rule entry for this player, so two entries and two players give
    /// four generators.
    /// </summary>
    private void CreateResourceGenerators(Match match, Player player)
    {
        foreach (var generation in match.Rules.ResourceGeneration)
        {
            var generator = EntityFactory.CreateSimulation<ResourceGeneratorEntity>();
            generator.Team = player.Team;
            generator.CollectionResource = generation.Resource;
            generator.CollectionDuration = generation.Duration;
            Simulation.State.Add(generator);
        }
    }

    /// <summary>
    /// Turns a template without the expected entity type into an exception that names both, instead
    /// of a null that would fail later.
    /// </summary>
    private T Create<T>(EntityData data) where T : Entity =>
        EntityFactory.CreateSimulation<T>(data) ?? throw new InvalidOperationException($"The template of '{data}' contains no {typeof(T).Name}.");

    /// <summary>
    /// The offset is added in normalized units before the conversion: a node at (0.2, 0.3) with
    /// offset (0, 0.1) is converted as (0.2, 0.4).
    /// </summary>
    private static Vector3 PositionAt(Match match, string node, Vector2 offset) =>
        Utils.WorldFromNormalizedPositionFromCenter(match.Map.Graph.Get(node).NormalizedPosition + offset);

    /// <summary>
    /// Reached through the referee's event. An exception from a listener still reaches the caller,
    /// but only after the simulation has stopped.
    /// </summary>
    private void Terminate(Team winner)
    {
        Logger.LogInfo(LogTag, $"Finished with winner {winner}.");
        try
        {
            OnFinished?.Invoke(winner);
        }
        finally
        {
            // Stops even if a listener throws. Otherwise, each later tick would report the same end again.
            Stop();
        }
    }
}
