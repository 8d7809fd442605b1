/*
 * Turns a request from an account server into a battle that two players can join. CreateMatch
 * builds a player for each side, hands both to the session manager and answers with the session's
 * id, its map and one entry per player. ServerDelegate registers this method and switches to the
 * main thread before calling it, and its loop then serves the new session.
 */
using Logging;
using Taloran.Server.Sessions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Protos;
using Player = Taloran.Server.Model.Player;

namespace Taloran.Server.Remote;

/// <summary>The methods that other servers can call on this one.</summary>
public sealed class GameRemote(SessionManager sessionManager)
{
    private const string LogTag = "GameRemote";

    /// <summary>Sets up a battle and returns what its players need to join.</summary>
    public Task<CreateMatchResponse> CreateMatch(CreateMatchRequest args)
    {
        Logger.LogInfo(LogTag, $"Creating match with args {args}.");
        try
        {
            // Creates each player only once, because the constructor generates a new MatchToken.
            // The session and the response must use the same instances, or the tokens sent out
            // would not match.
            var home = CreatePlayer(args.Player, Team.Home);
            var visitor = CreatePlayer(args.Opponent, Team.Visitor);
            // The higher arena of the two counts: arenas 3 and 5 give a battle in arena 5.
            var session = sessionManager.CreateMultiplayerMatch(Math.Max(args.Player.Arena, args.Opponent.Arena), home, visitor);
            return Task.FromResult(new CreateMatchResponse
            {
                MatchId = session.Id,
                Map = session.Match.Map.Key,
                Players = { Describe(home, visitor), Describe(visitor, home) },
            });
        }
        catch (Exception error)
        {
            // Logs this as a message and not as an unhandled exception, because the caller receives the reason.
            Logger.LogError(LogTag, $"Failed to create match. {error}");
            return Task.FromException<CreateMatchResponse>(error);
        }
    }

    private static Player CreatePlayer(CreateMatchRequest.Types.Player request, Team team) => new()
    {
        Id = request.Profile.Id,
        Name = request.Profile.Name,
        Locale = request.Profile.Locale,
        Score = request.Profile.Score,
        Level = request.Profile.Level,
        Cards = request.Profile.Deck.AsKeys(),
        Team = team,
        Reward = request.Reward,
        QuickReward = request.QuickReward,
    };

    /// <summary>
    /// Only the player's own entry carries a token. The opponent is reduced to a profile, so
    /// neither client learns the other's token.
    /// </summary>
    private static CreateMatchResponse.Types.Player Describe(Player player, Player opponent) => new()
    {
        Id = player.Id,
        MatchToken = player.MatchToken,
        Team = (int)player.Team,
        Profile = Describe(player),
        Opponent = Describe(opponent),
    };

    /// <summary>
    /// Leaves Id unset, so the opponent's id is not passed on here.
    /// </summary>
    private static Profile Describe(Player player) => new()
    {
        Name = player.Name,
        Level = player.Level,
        Locale = player.Locale,
        Score = player.Score,
        Deck = { player.Cards.AsCards() },
    };
}
