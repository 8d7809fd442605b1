using Engine;
using Taloran.Client.Data;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Client;

/// <summary>Makes an account for a new player, and lets a known one in.</summary>
public sealed class LoginClient(MetagameClientQueue queue)
{
    private static string Country => Region.Id is { Length: > 0 } region ? region : Leaderboards.UnknownCountry;

    public void CreatePlayer(Action<AuthenticateResponse> success, Action<string> failure) =>
        queue.Request(Routes.CreatePlayer, new CreatePlayerRequest { Locale = Country, Content = NewerContent.Own }, success, failure);

    /// <summary>Lets a player in. Servers that don't know them make an account, too.</summary>
    public void AuthenticatePlayer(string accessToken, Action<AuthenticateResponse> success, Action<string> failure) =>
        queue.Request(Routes.Authenticate, new AuthenticateRequest { AccessToken = accessToken, Locale = Country, Content = NewerContent.Own }, success, failure);
}
