using Engine;
using Taloran.Client.Data;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client;

/// <summary>Makes an account for a new player, and lets a known one in.</summary>
public sealed class LoginClient(MetagameClientQueue queue)
{
    public void CreatePlayer(Action<AuthenticateResponse> success, Action<string> failure) =>
        queue.Request(Routes.CreatePlayer, new CreatePlayerRequest { Locale = Region.Id, Content = UnknownContentFilter.KnownContent }, success, failure);

    /// <summary>Lets a player in. Servers that don't know them make an account, too.</summary>
    public void AuthenticatePlayer(string accessToken, Action<AuthenticateResponse> success, Action<string> failure) =>
        queue.Request(Routes.Authenticate, new AuthenticateRequest { AccessToken = accessToken, Locale = Region.Id, Content = UnknownContentFilter.KnownContent }, success, failure);
}
