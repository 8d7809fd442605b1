using Engine;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Client;

/// <summary>Makes an account for a new player, and lets a known one in.</summary>
public sealed class LoginClient(MetagameClientQueue queue)
{
    public void CreatePlayer(Action<AuthenticateResponse> success, Action<string> failure) =>
        queue.Request(Routes.CreatePlayer, new CreatePlayerRequest { Locale = Region.Id is { Length: > 0 } region ? region : Leaderboards.UnknownCountry }, success, failure);

    public void AuthenticatePlayer(string accessToken, Action<AuthenticateResponse> success, Action<string> failure) =>
        queue.Request(Routes.Authenticate, new AuthenticateRequest { AccessToken = accessToken }, success, failure);
}
