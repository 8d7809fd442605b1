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

/// <summary>A battle against another player, and the server on which it takes place.</summary>
/// <param name="MatchToken">Lets the player join. It must stay secret.</param>
/// <param name="HomeProfile">The player on this device, even if their team is not <see cref="Team.Home"/>.</param>
public readonly record struct MatchmakingResult(
    NetworkUrl Url,
    Team Team,
    string Map,
    string MatchToken,
    Profile HomeProfile,
    Profile VisitorProfile,
    string MatchId);

/// <summary>A battle against a bot on this device.</summary>
/// <param name="Reward">The rewards for each possible result.</param>
public sealed record OfflineMatch(int Arena, Profile Player, BotProfile Bot, Reward Reward);

/// <summary>Finds opponents for the player. Does not retry failed searches: the player can start another one.</summary>
public sealed class MatchmakingClient(
    MetagameClient client,
    AccountConnection connection,
    MetagameClientQueue queue,
    PlayerCache playerCache,
    ProfileFactory profileFactory)
{
    private const string LogTag = "MatchmakingClient";
    private const int RequestTimeout = 10;
    private const string IncompleteMatch = "incomplete";
    private const string UnreportedKey = "unreportedMatch";

    private int _searchCount;

    public event Action<MatchmakingResult>? OnMatchFound;

    /// <summary>Raised with an error code if the search fails after it has started.</summary>
    public event Action<string>? OnError;

    public event Action<OfflineMatch>? OnOfflineMatch;

    /// <summary>
    /// The result of the last bot battle until the servers have accepted or rejected it, otherwise null. It is stored on this device,
    /// so it survives a restart.
    /// </summary>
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

    /// <summary>Starts a search. <see cref="OnMatchFound"/>, <see cref="OnOfflineMatch"/> or <see cref="OnError"/> reports the result.</summary>
    /// <param name="success">Called with the estimated duration of the search in seconds.</param>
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

    /// <summary>Cancels the search, unless the servers find an opponent before they receive the request.</summary>
    public void Cancel(Action? success = null, Action<string>? failure = null)
    {
        var search = _searchCount;
        client.Request(
            Routes.CancelMatchmaking,
            new Any(),
            RequestTimeout,
            _ =>
            {
                // The player may have started the next search before this response arrived.
                if (search == _searchCount)
                    ForceCancel();
                success?.Invoke();
            },
            (code, _) => failure?.Invoke(code));
    }

    /// <summary>Stops listening for the result of the search, without telling the servers.</summary>
    public void ForceCancel()
    {
        Logger.LogInfo(LogTag, "Matchmaking canceled.");
        Unsubscribe();
    }

    /// <summary>
    /// Reports the result of a battle against a bot. If there is no connection, the report follows at the next sign-in.
    /// </summary>
    public void EndOfflineMatch(string id, Match match, GameplayResult result, Action? success = null, Action<string>? failure = null)
    {
        UnreportedResult = new EndOfflineMatchRequest
        {
            MatchId = id,
            Map = match.Map.Key,
            // The computer's clock may be hours wrong, so it is only used to measure how long ago the battle began.
            StartedAt = (AppDateTime.UtcNow - (DateTime.UtcNow - match.StartedAt)).ToEpoch(),
            Version = BuildInfo.AppVersion,
            Profile = CreateMessage(match.GetPlayer(Team.Home).Profile, playerCache.PublicId),
            Opponent = CreateMessage(match.GetPlayer(Team.Visitor).Profile, ""),
            Result = result.AsResult(),
        };
        if (connection.IsLoaded)
            SendResult(success, failure);
    }

    /// <summary>Reports the result that the servers have not accepted yet. Returns false if there is none.</summary>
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
            // The battle may belong to another player who has used this device.
            return request.Profile?.Id == playerId ? request : null;
        }
        catch (Exception error) when (error is FormatException or InvalidProtocolBufferException)
        {
            Logger.LogWarn(LogTag, $"Could not read the unreported battle: {error.Message}");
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
            // If the servers have rejected the result, discards it: they would only reject it again. If there was no response, keeps
            // the result and reports it again at the next sign-in.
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

    /// <summary>Returns whether a part of the message is missing. If so, reports an error.</summary>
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
            profileFactory.CreateBot(
                opponent.Name,
                opponent.Locale,
                opponent.Score,
                opponent.Level,
                opponent.Deck.AsKeys(),
                BotLevelEstimator.GlobalDifficultyLevel),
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
