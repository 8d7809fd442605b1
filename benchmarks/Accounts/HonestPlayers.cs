using System.Diagnostics;
using System.Net;
using Taloran.Benchmarks.Battles;
using Taloran.Benchmarks.Cluster;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;

namespace Taloran.Benchmarks.Accounts;

/// <summary>Honest players on a server that is being attacked.</summary>
internal static class HonestPlayers
{
    private const int BattleCount = 10;
    private const int FighterCount = 6;

    // How long players fight before they give up. This is just long enough not to count as abandoning the battle.
    private static readonly TimeSpan FairDuration = TimeSpan.FromSeconds(45);
    private static readonly TimeSpan TimeToFight = 2 * FairDuration;

    private static readonly Lazy<GameData> Game = new(NetworkBattle.Load);

    public static async Task<DeviceConnection> SignUp(AccountServer server, IPAddress? address = null)
    {
        var device = await DeviceConnection.Connect(server.Port, server.CertificateFile, address);
        await device.SignUp();
        return device;
    }

    /// <summary>
    /// Signs in with an existing account and changes the player's name so that the server has to save something.
    /// </summary>
    public static async Task<DeviceConnection> SignIn(AccountServer server, string token, IPAddress? address = null)
    {
        var device = await DeviceConnection.Connect(server.Port, server.CertificateFile, address);
        await device.Request<AuthenticateResponse>("playerHandler.authenticate", new AuthenticateRequest { AccessToken = token });
        await device.Request("playerHandler.updateName", new UpdateNameRequest { Name = $"Player {Random.Shared.Next(1000)}" });
        return device;
    }

    /// <summary>Creates a player and returns the token for signing in again.</summary>
    public static async Task<string> CreatePlayer(AccountServer server, IPAddress? address = null)
    {
        await using var device = await DeviceConnection.Connect(server.Port, server.CertificateFile, address);
        return (await device.SignUp()).AccessToken;
    }

    /// <summary>
    /// Signs up a player and returns how many others rank above them globally. Until someone has played a battle, these are all bots.
    /// </summary>
    public static async Task<int> CountLeaderboardBots(AccountServer server)
    {
        await using var device = await SignUp(server);
        return (await device.Request<Ranking>("rankingHandler.getTopScores", new GetRankingRequest { Leaderboard = "global", PageSize = 1 })).Player.Rank - 1;
    }

    /// <summary>Makes pairs of players join battles and reports how many battles failed to start.</summary>
    /// <param name="attackers">Receives the port of each battle.</param>
    public static async Task<string> PlayBattles(AccountServer server, TextWriter attackers)
    {
        var playing = new List<Task<bool>>();
        while (playing.Count < BattleCount)
        {
            var devices = await Task.WhenAll(SignUp(server), SignUp(server));
            var pushes = await DeviceConnection.FindBattle(devices);
            foreach (var device in devices)
                await device.DisposeAsync();
            await attackers.WriteLineAsync(pushes[0].Host.Split(':')[1]);
            await attackers.FlushAsync();
            playing.Add(Task.Run(() => Begin(pushes)));
        }
        return $"battles_lost {(await Task.WhenAll(playing)).Count(static started => !started)}";

        static async Task<bool> Begin(MatchFoundPush[] pushes)
        {
            // Gives the attackers time to reach the battle first, as if the players were still loading it.
            await Task.Delay(1000);
            using var battle = new OnlineBattle(Game.Value, pushes);
            return await battle.WaitUntil(static player => player.Gameplay.Status == GameplayStatus.Running);
        }
    }

    /// <summary>
    /// Lets players at two addresses, one of them an attacker's, fight one battle after another. Reports how often a player
    /// fought a battle, how often the opponent abandoned it, and how many bots the unluckiest player had to fight.
    /// </summary>
    /// <param name="attackers">Not used.</param>
    public static async Task<string> FightRepeatedly(AccountServer server, TextWriter attackers)
    {
        var (fought, spoilt) = (0, 0);
        var watch = Stopwatch.StartNew();
        var bots = await Task.WhenAll(Enumerable.Range(0, FighterCount).Select(number =>
            Task.Run(() => FightOn(number % 2 == 0 ? Attacker.GetAddress(0) : null))));
        return $"fought {fought} spoilt {spoilt} bots_at_most {bots.Max()}";

        async Task<int> FightOn(IPAddress? address)
        {
            var (token, bots) = (await CreatePlayer(server, address), 0);
            while (watch.Elapsed < TimeToFight)
            {
                // Signs in again for each battle because the server closes connections that stay silent during a battle.
                await using var device = await SignIn(server, token, address);
                if (await device.FindOpponent() is not { } push)
                {
                    bots++;
                    await Task.Delay(FairDuration);
                    await using var later = await SignIn(server, token, address);
                    var defeat = new EndOfflineMatchRequest { MatchId = Guid.NewGuid().ToString(), Result = Result.Lost };
                    await later.Request("matchHandler.endOfflineMatch", defeat);
                    continue;
                }
                using var battle = new OnlineBattle(Game.Value, [push]);
                await battle.WaitUntil(static player => player.FailedToStart || player.Reward != null, FairDuration.TotalSeconds);
                var isFair = !battle.Players[0].FailedToStart && battle.Players[0].Reward == null;
                Interlocked.Increment(ref isFair ? ref fought : ref spoilt);
                if (!isFair)
                    continue;
                battle.GiveUp();
                await battle.WaitUntil(static player => player.Reward != null);
            }
            return bots;
        }
    }

    /// <summary>Makes a new player search for a battle every second and reports how many of the opponents did not join.</summary>
    public static async Task<string> CountNoShows(AccountServer server)
    {
        var players = new List<Task<bool>>();
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < Attack.BattleDuration; await Task.Delay(1000))
            players.Add(IsOpponentMissing());
        return $"nobody_came {(await Task.WhenAll(players)).Count(static missed => missed)}";

        async Task<bool> IsOpponentMissing()
        {
            await using var device = await SignUp(server);
            if (await device.FindOpponent() is not { } push)
                return false;
            using var battle = new OnlineBattle(Game.Value, [push]);
            await battle.WaitUntil(static player => player.FailedToStart || player.Gameplay.Status == GameplayStatus.Running);
            return battle.Players[0].FailedToStart;
        }
    }
}
