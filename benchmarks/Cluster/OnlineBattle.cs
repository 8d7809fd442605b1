using Engine;
using Logging;
using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Protos;
using Player = Taloran.Shared.Game.Model.Player;

namespace Taloran.Benchmarks.Cluster;

/// <summary>The clients of one or both players in a battle that matchmaking has set up.</summary>
internal sealed class OnlineBattle(GameData game, IEnumerable<MatchFoundPush> pushes) : IDisposable
{
    public List<RemotePlayer> Players { get; } = [.. pushes.Select(push => Join(game, push))];

    /// <summary>
    /// Runs the players' clients in real time until all of them meet a condition. Returns false after a timeout.
    /// </summary>
    public async Task<bool> WaitUntil(Func<RemotePlayer, bool> condition, double seconds = 15)
    {
        for (var time = 0f; !Players.TrueForAll(player => condition(player)); time += Clock.TickSize)
        {
            if (time > seconds)
                return false;
            Players.ForEach(static player => player.Tick());
            await Task.Delay(TimeSpan.FromSeconds(Clock.TickSize));
        }
        return true;
    }

    /// <summary>Makes the last of the <see cref="Players"/> give up.</summary>
    public void GiveUp()
    {
        using var hostScope = Players[^1].Host.Enter();
        var validation = default(GiveUpValidation);
        Players[^1].Gameplay.Scheduler.Schedule(default(GiveUpActionData), ref validation);
    }

    public void Dispose() => Players.ForEach(static player => player.Dispose());

    private static RemotePlayer Join(GameData game, MatchFoundPush push)
    {
        var host = new EngineHost(new HostSettings { StepLength = 1f / 60, Log = new Log(null) });
        using var hostScope = host.Enter();
        var profiles = new ProfileFactory(new CardFactory(game.CardDataset));
        var (team, data) = ((Team)push.Team, game.MatchDataset.MultiplayerMatch);
        var match = new Match(
            data, game.MapDataset.Find(push.Map), DateTime.UnixEpoch,
            new Player(team, data.Player, profiles.CreatePlayer("", "", 0, 1, push.Profile.Deck.AsKeys())),
            new Player(team.Opposite(), data.Player, profiles.CreatePlayer("", "", 0, 1, push.Opponent.Deck.AsKeys())));
        return new RemotePlayer(host, game, match, team, push.MatchToken, new UdpTransport(), int.Parse(push.Host.Split(':')[1]));
    }
}
