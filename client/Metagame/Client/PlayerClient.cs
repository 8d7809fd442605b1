using Google.Protobuf.WellKnownTypes;
using Taloran.Client.Metagame.Cache;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client;

/// <summary>Changes the player's name and requests profiles and the battle log.</summary>
public sealed class PlayerClient(MetagameClientQueue queue, PlayerCache playerCache, MatchHistoryCache historyCache)
{
    /// <summary>Requests a new name for the player. The name only changes once the servers have accepted it.</summary>
    public void ChangePlayerName(string name, Action? success = null, Action<string>? failure = null) => queue.Request(
        Routes.UpdateName,
        new UpdateNameRequest { Name = name },
        _ =>
        {
            playerCache.SetName(name);
            success?.Invoke();
        },
        failure);

    public void GetPlayerProfile(string playerId, Action<Profile, PlayerStats> success, Action<string>? failure = null) =>
        queue.Request(Routes.GetPlayerProfile, new GetPlayerProfileRequest { Id = playerId }, reply => success(reply.Profile, reply.Stats), failure);

    public void GetMatchHistory(Action? success = null, Action<string>? failure = null) => queue.Request(
        Routes.GetLogs,
        new Any(),
        reply =>
        {
            historyCache.UpdateCache(reply.MatchLogs);
            success?.Invoke();
        },
        failure);
}
