using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Security.Authentication;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using NQuenda.Protos;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Benchmarks.Accounts;

/// <summary>
/// A simulated player who sends up to ten requests per second and checks that the server keeps everything that it has granted.
/// </summary>
internal sealed class LoadPlayer(AccountServer server, ConfigCollection config, int seed)
{
    private static readonly TimeSpan RequestInterval = TimeSpan.FromMilliseconds(100);
    private static readonly TimeSpan MinBattleTime = TimeSpan.FromSeconds(3);
    private static readonly TimeSpan MaxBattleTime = TimeSpan.FromSeconds(180);

    // Each player has a different loopback address because real players have different addresses too.
    private readonly IPAddress _address = IPAddress.Parse($"127.{1 + seed / 62500}.{seed / 250 % 250}.{2 + seed % 250}");
    private readonly Random _random = new(seed);
    private readonly Stopwatch _watch = Stopwatch.StartNew();
    private DeviceConnection _connection = null!;
    private string? _token;
    private TimeSpan _next;
    private int _names;
    private AuthenticateResponse _state = null!;
    private AccountState _expected;

    // Returns whether an account includes the pending change. Null if no change is pending.
    private Func<AccountState, bool>? _pending;

    /// <summary>
    /// The latency of each request in milliseconds, measured from when it was due. This avoids coordinated omission.
    /// </summary>
    public List<double> Times { get; } = [];

    public int Rejected { get; private set; }

    /// <summary>How many times the server had lost something that it had already confirmed.</summary>
    public int Lost { get; private set; }

    /// <summary>Plays until the token is cancelled. Reconnects if the connection is lost.</summary>
    public async Task Run(CancellationToken token)
    {
        while (!token.IsCancellationRequested)
        {
            try
            {
                await using (_connection = await DeviceConnection.Connect(server.Port, server.CertificateFile, _address))
                {
                    _next = _watch.Elapsed + RequestInterval * _random.NextDouble();
                    await SignIn();
                    while (!token.IsCancellationRequested)
                        await PlaySession(token);
                }
            }
            catch (RejectedException error)
            {
                Rejected++;
                Console.Error.WriteLine(error.Message);
            }
            catch (Exception error) when (error is IOException or SocketException or AuthenticationException
                or System.Threading.Channels.ChannelClosedException)
            {
                await Task.Delay(RequestInterval, CancellationToken.None);
            }
        }
    }

    private static AccountState Count(AuthenticateResponse state) => new(
        state.Player.Name, state.Player.Soft, state.Player.Hard, state.Player.Score, state.Stats.GamesPlayed, state.Collection.Sum(static card => card.Copies));

    private async Task SignIn()
    {
        _state = _token == null
            ? await Request<AuthenticateResponse>("playerHandler.create", new CreatePlayerRequest { Locale = "DE" })
            : await Request<AuthenticateResponse>("playerHandler.authenticate", new AuthenticateRequest { AccessToken = _token });
        var found = Count(_state);
        if (_token != null && found != _expected && _pending?.Invoke(found) != true)
        {
            Lost++;
            Console.Error.WriteLine($"expected {_expected}, found {found}");
        }
        (_token, _expected, _pending) = (_state.AccessToken, found, null);
    }

    private async Task PlaySession(CancellationToken token)
    {
        await Request("rankingHandler.getTopScores", new GetRankingRequest { Leaderboard = "global", PageSize = 100 });
        await Request("offerHandler.getBundles", new Any());
        await Request("matchHandler.findMatch", new Any());
        var push = _connection.ReceivePush<OfflineMatchPush>();
        await OpenChests();
        await UpgradeCards();
        while (!push.IsCompleted && !token.IsCancellationRequested)
            await SendRoutineRequests();
        if (token.IsCancellationRequested)
            return;
        var battle = await push;
        // In most battles, the player gives up within seconds. Victories take longer because the server rejects quick ones.
        var givesUp = _random.NextDouble() < 0.9;
        var end = _watch.Elapsed + (givesUp ? MinBattleTime : MaxBattleTime) * (0.5 + 0.5 * _random.NextDouble());
        while (_watch.Elapsed < end)
        {
            if (token.IsCancellationRequested)
                return;
            await SendRoutineRequests();
        }
        await Change<SimpleResponse>(
            "matchHandler.endOfflineMatch",
            new EndOfflineMatchRequest { MatchId = Guid.NewGuid().ToString(), Map = "twin_fords", Result = givesUp ? Result.Lost : Result.Won },
            (before, _) => givesUp
                ? before with { Score = Math.Max(0, before.Score + battle.Reward.ScoreLost), Games = before.Games + 1 }
                : before with { Soft = before.Soft + battle.Reward.Soft, Score = before.Score + battle.Reward.ScoreWon, Games = before.Games + 1 });
        await SignIn();
    }

    private async Task SendRoutineRequests()
    {
        await Request("matchHandler.getLogs", new Any());
        var name = $"Player {++_names}";
        await Change<Any>("playerHandler.updateName", new UpdateNameRequest { Name = name }, (before, _) => before with { Name = name });
    }

    private async Task OpenChests()
    {
        var rules = new ChestRules(config.ChestConfig, _state.Chests, _state.ChestHelpers);
        foreach (var chest in _state.Chests)
        {
            var request = new OpenChestRequest { Category = chest.Category, Id = chest.Id };
            var now = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
            if (chest is { Category: ChestCategories.Match, UnlocksAt: 0 } && !rules.MustWait(chest.Id, now))
            {
                var unlock = new UnlockChestRequest { Category = chest.Category, Id = chest.Id };
                chest.UnlocksAt = (await Request<UnlockChestResponse>("chestHandler.unlockChest", unlock)).UnlocksAt;
            }
            // Like the server, allows for clocks that differ slightly.
            if (!rules.CanOpen(chest, now + 5))
                continue;
            await Change<OpenChestResponse>("chestHandler.openChest", request, static (before, loot) => loot == null ? null : before with
            {
                Soft = before.Soft + loot.Soft,
                Hard = before.Hard + loot.Hard,
                Copies = before.Copies + loot.Cards.Sum(static card => card.Copies),
            });
        }
        await SignIn();
    }

    private async Task UpgradeCards()
    {
        foreach (var card in _state.Collection)
        {
            var upgrades = config.CardCollectionConfig.GetUpgradeDataByCardKey(card.Id)!;
            if (card.Level >= upgrades.Length || upgrades[card.Level - 1] is not { } upgrade
                || card.Copies < upgrade.Copies || _expected.Soft < upgrade.SoftCost)
                continue;
            await Change<Any>("cardHandler.upgradeCard", new UpgradeCardRequest { CardId = card.Id }, (before, _) => before with
            {
                Soft = before.Soft - upgrade.SoftCost,
                Copies = before.Copies - upgrade.Copies,
            });
        }
    }

    /// <param name="apply">Returns the account's new state, or null if that depends on the response and there is none yet.</param>
    private async Task Change<T>(string route, IMessage request, Func<AccountState, T?, AccountState?> apply) where T : class, IMessage<T>, new()
    {
        var before = _expected;
        _pending = found => apply(before, null) is { } known
            ? found == known
            : found.Soft > before.Soft && found.Copies > before.Copies && found.Games == before.Games;
        _expected = apply(before, await Request<T>(route, request))!.Value;
        _pending = null;
    }

    private async Task<T> Request<T>(string route, IMessage request) where T : IMessage<T>, new() => DeviceConnection.Parse<T>(await Request(route, request));

    private async Task<Msg> Request(string route, IMessage request)
    {
        if (_next - _watch.Elapsed is { Ticks: > 0 } wait)
            await Task.Delay(wait);
        var due = _next;
        _next += RequestInterval;
        var response = await _connection.Request(route, request);
        Times.Add((_watch.Elapsed - due).TotalMilliseconds);
        return response;
    }

    private readonly record struct AccountState(string Name, int Soft, int Hard, int Score, int Games, int Copies);
}
