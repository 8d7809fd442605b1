using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Logging;
using Qel;
using Quenda;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Gameplay;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using Taloran.Shared.Util;
using Profile = Taloran.Shared.Game.Model.Profile;
using Reward = Taloran.Shared.Protos.Reward;

namespace Taloran.Client.Metagame.Client;

/// <summary>A battle against somebody else, and where it takes place.</summary>
/// <param name="MatchToken">Lets the player in; nobody else may see it.</param>
/// <param name="HomeProfile">The player of this device, whichever side they lead.</param>
public readonly record struct MatchmakingResult(NetworkUrl Url, Team Team, string Map, string MatchToken, Profile HomeProfile, Profile VisitorProfile, string MatchId);

/// <summary>A battle against a bot on this device.</summary>
/// <param name="Reward">What each result brings.</param>
public sealed record OfflineMatch(int Arena, Profile Player, BotProfile Bot, Reward Reward);

/// <summary>Matchmaking: finds the player an opponent. No search is retried by itself: who waits can ask again.</summary>
public sealed class MatchmakingClient(MetagameClient client, AccountConnection connection, MetagameClientQueue queue, PlayerCache playerCache, ProfileFactory profileFactory)
{
    private const string LogTag = "MatchmakingClient";
    private const int RequestTimeout = 10;
    private const string IncompleteMatch = "incomplete";
    private const string UnreportedKey = "unreportedMatch";

    private int _searchCount;

    public event Action<MatchmakingResult>? OnMatchFound;

    /// <summary>Raised with the code of what went wrong while the player waited.</summary>
    public event Action<string>? OnError;

    public event Action<OfflineMatch>? OnOfflineMatch;

    /// <summary>The result that the servers have not taken yet. This device remembers it, also when the game closes.</summary>
    private EndOfflineMatchRequest? UnreportedResult
    {
        get;
        set
        {
            field = value;
            AccountPrefs.SetString(UnreportedKey, value?.ToByteString().ToBase64() ?? "");
            AccountPrefs.Save();
        }
    } = ReadUnreported(playerCache.PublicId);

    /// <summary>Begins to search; an event follows.</summary>
    /// <param name="success">Called with the seconds that it will probably take.</param>
    public void RequestMatch(Action<int>? success = null, Action<string>? failure = null)
    {
        _searchCount++;
        Unsubscribe();
        client.Subscribe(Pushes.MatchFound, MatchFound);
        client.Subscribe(Pushes.MatchmakingError, MatchError);
        client.Subscribe(Pushes.OfflineMatch, MatchOffline);
        client.Request(
            Routes.FindMatch,
            new Any(),
            RequestTimeout,
            reply =>
            {
                Logger.LogInfo(LogTag, $"Requested match, estimated time: {reply.TimeEstimate}.");
                success?.Invoke((int)reply.TimeEstimate);
            },
            (code, _) => failure?.Invoke(code));
    }

    /// <summary>Stops the search, unless a match is found before the servers hear of it.</summary>
    public void Cancel(Action? success = null, Action<string>? failure = null)
    {
        var search = _searchCount;
        client.Request(
            Routes.CancelMatchmaking,
            new Any(),
            RequestTimeout,
            _ =>
            {
                // The player may have begun the next search before this answer came.
                if (search == _searchCount)
                    ForceCancel();
                success?.Invoke();
            },
            (code, _) => failure?.Invoke(code));
    }

    /// <summary>Does not listen any more, whatever the servers find.</summary>
    public void ForceCancel()
    {
        Logger.LogInfo(LogTag, "Matchmaking canceled.");
        Unsubscribe();
    }

    /// <summary>Reports how a battle against a bot ended; if there is no line, as soon as there is one again.</summary>
    /// <param name="id">The id of the battle.</param>
    public void EndOfflineMatch(string id, Match match, GameplayResult result, Action? success = null, Action<string>? failure = null)
    {
        UnreportedResult = new EndOfflineMatchRequest
        {
            MatchId = id,
            Map = match.Map.Key,
            // The machine's clock may be hours off: it only tells how long ago that was.
            StartedAt = (AppDateTime.UtcNow - (DateTime.UtcNow - match.StartedAt)).ToEpoch(),
            Version = BuildInfo.AppVersion,
            Profile = CreateMessage(match.GetPlayer(Team.Home).Profile, playerCache.PublicId),
            Opponent = CreateMessage(match.GetPlayer(Team.Visitor).Profile, ""),
            Result = result.AsResult(),
        };
        // Without a connection it is reported at the next sign-in, before the account is read.
        if (connection.IsLoaded)
            SendResult(success, failure);
    }

    /// <summary>Reports a battle that ended while there was no line; answers whether there was any.</summary>
    public bool ReportPendingResult(Action success)
    {
        if (UnreportedResult != null)
            SendResult(success, null);
        return UnreportedResult != null;
    }

    private static EndOfflineMatchRequest? ReadUnreported(string playerId)
    {
        try
        {
            var request = EndOfflineMatchRequest.Parser.ParseFrom(ByteString.FromBase64(AccountPrefs.GetString(UnreportedKey)));
            // Another player may have fought the battle on this device.
            return request.Profile?.Id == playerId ? request : null;
        }
        catch (Exception error) when (error is FormatException or InvalidProtocolBufferException)
        {
            Logger.LogWarn(LogTag, $"Nobody can read which battle is still to be reported: {error.Message}");
            return null;
        }
    }

    private void SendResult(Action? success, Action<string>? failure) => queue.Request(
        Routes.EndOfflineMatch,
        UnreportedResult!,
        _ =>
        {
            UnreportedResult = null;
            success?.Invoke();
        },
        code =>
        {
            // Gives up a result that the servers refuse, as they always will; one without an answer is reported again after signing in.
            if (client.IsConnected && code != QuendaError.Timeout)
                UnreportedResult = null;
            failure?.Invoke(code);
        });

    private void MatchFound(MatchFoundPush push)
    {
        Logger.LogInfo(LogTag, $"Found match on host {push.Host}.");
        if (FailIfIncomplete(push.Profile, push.Opponent))
            return;
        Unsubscribe();
        var opponent = push.Opponent;
        OnMatchFound?.Invoke(new MatchmakingResult(
            new NetworkUrl(push.Nearby ? $"{client.Host}:{new NetworkUrl(push.Host).Port}" : push.Host),
            (Team)push.Team,
            push.Map,
            push.MatchToken,
            CreatePlayer(push.Profile),
            profileFactory.CreatePlayer(opponent.Name, opponent.Locale, opponent.Score, opponent.Level, opponent.Deck.AsKeys()),
            push.MatchId));
    }

    /// <summary>Whether a battle lacks something without which it cannot begin; the search has failed then.</summary>
    private bool FailIfIncomplete(params ReadOnlySpan<IMessage?> parts)
    {
        var isIncomplete = parts.Contains(null);
        if (isIncomplete)
            MatchError(new SimpleResponse { Code = IncompleteMatch });
        return isIncomplete;
    }

    private void MatchError(SimpleResponse push)
    {
        Logger.LogInfo(LogTag, $"Matchmaking error: {push.Code}.");
        OnError?.Invoke(push.Code);
    }

    private void MatchOffline(OfflineMatchPush push)
    {
        if (FailIfIncomplete(push.Profile, push.Opponent, push.Reward))
            return;
        Logger.LogInfo(LogTag, $"Starting offline battle against bot {push.Opponent.Name}.");
        Unsubscribe();
        var opponent = push.Opponent;
        OnOfflineMatch?.Invoke(new OfflineMatch(
            playerCache.Arena,
            CreatePlayer(push.Profile),
            profileFactory.CreateBot(opponent.Name, opponent.Locale, opponent.Score, opponent.Level, opponent.Deck.AsKeys(), BotLevelEstimator.GlobalDifficultyLevel),
            push.Reward));
    }

    private Profile CreatePlayer(Shared.Protos.Profile profile) =>
        profileFactory.CreatePlayer(playerCache.Name, playerCache.Locale, playerCache.Score, profile.Level, profile.Deck.AsKeys());

    private Shared.Protos.Profile CreateMessage(Profile profile, string id) => new()
    {
        Id = id,
        Name = profile.Name,
        Locale = profile.Locale,
        Score = profile.Score,
        Level = playerCache.Level,
        Deck = { profile.Deck.AsCards() },
    };

    private void Unsubscribe()
    {
        client.Unsubscribe(Pushes.MatchFound);
        client.Unsubscribe(Pushes.MatchmakingError);
        client.Unsubscribe(Pushes.OfflineMatch);
    }
}
