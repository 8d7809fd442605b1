using Engine;
using Engine.Content;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Binders;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Presentation;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Factory;

/// <summary>Creates sessions of battles, both local and remote.</summary>
/// <param name="presentationBinderFunc">Creates the binder that completes the entities shown to a player.</param>
public sealed class GameplayFactory(GameData data, Func<Match, Team, PathFinder, EntityBinder> presentationBinderFunc)
{
    private readonly RoomFactory _roomFactory = new(data);

    /// <summary>Creates a session of a battle in this process.</summary>
    /// <param name="rewardDelegate">Returns the reward for a result. Null means no reward.</param>
    public LocalGameplay CreateLocalGameplay(Match match, Func<GameplayResult, Reward?>? rewardDelegate, Team simulationTeam)
    {
        var room = _roomFactory.CreateLocalRoom();
        try
        {
            return CreateLocalGameplay(room, match, rewardDelegate, simulationTeam);
        }
        catch
        {
            // Unloads the room. Otherwise, it would prevent all later battles.
            room.Shutdown();
            throw;
        }
    }

    /// <summary>Creates a session of a battle in the given room of this process.</summary>
    public LocalGameplay CreateLocalGameplay(IRoom room, Match match, Func<GameplayResult, Reward?>? rewardDelegate, Team simulationTeam)
    {
        var presentation = CreatePresentation(match, simulationTeam, out var finder, out var entityFactory);
        new LocalReplicator(room.Simulation, presentation.Clock, presentation.State, entityFactory, simulationTeam).Listen();
        var validator = new LocalActionValidator(data.EntityDataset, presentation.State, finder, match.Rules);
        var scheduler = new LocalActionScheduler(
            presentation.Clock, simulationTeam, Team.Home, room.Simulation.ActionQueue, room.ActionFactory, validator);
        return new LocalGameplay(room, match, rewardDelegate, presentation, scheduler, validator, finder, simulationTeam);
    }

    /// <summary>
    /// Creates a session for the other team of a battle in this process. Both sessions share one presentation, so the battlefield
    /// is still seen from the first team's end.
    /// </summary>
    public LocalGameplay CreateLocalOpponentGameplay(LocalGameplay gameplay)
    {
        var team = gameplay.SimulationTeam.Opposite();
        var scheduler = new LocalActionScheduler(
            gameplay.Presentation.Clock, team, Team.Visitor, gameplay.Room.Simulation.ActionQueue, gameplay.Room.ActionFactory, gameplay.Validator);
        return new LocalGameplay(gameplay.Room, gameplay.Match, null, gameplay.Presentation, scheduler, gameplay.Validator, gameplay.Finder, team);
    }

    /// <summary>Creates a session of a tutorial battle. The reward comes from the match data, whatever the result.</summary>
    public LocalGameplay CreateTutorialGameplay(Match match) =>
        CreateLocalGameplay(match, _ => (match.Data as TutorialMatchData)?.Reward, Team.Home);

    /// <summary>Creates a session of a battle on a server.</summary>
    /// <param name="matchToken">Proves the player's identity to the server. Never log it.</param>
    public RemoteGameplay CreateRemoteGameplay(INetworkClient client, string matchToken, Match match, Team simulationTeam)
    {
        var presentation = CreatePresentation(match, simulationTeam, out var finder, out var entityFactory);
        new RemoteReplicator(client, presentation.Clock, presentation.State, entityFactory, simulationTeam, data.EntityDataset).Listen();
        var validator = new LocalActionValidator(data.EntityDataset, presentation.State, finder, match.Rules);
        var scheduler = new RemoteActionScheduler(client, validator);
        return new RemoteGameplay(client, matchToken, match, presentation, scheduler, validator, finder, simulationTeam);
    }

    private IPresentationWorld CreatePresentation(Match match, Team simulationTeam, out PathFinder finder, out EntityFactory entityFactory)
    {
        if (EngineHost.Current!.Find<IPresentationWorld>() != null)
            throw new InvalidOperationException("The previous battle is still shown; unload it before you start another one.");
        // Throws if the match has no map. This must happen before the world is created, or the world would be left behind.
        var roads = match.Map.Graph;
        var presentation = EngineHost.Current!.Instantiate(data.PresentationPrefab).Get<IPresentationWorld>()!;
        presentation.FogOfWar = match.Rules.FogOfWar;
        finder = new PathFinder(presentation.State, roads);
        presentationBinderFunc(match, simulationTeam, finder).Bind(presentation.State);
        entityFactory = new EntityFactory(data.EntityDataset, presentation.Clock);
        return presentation;
    }
}
