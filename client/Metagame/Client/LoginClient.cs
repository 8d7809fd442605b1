using Engine;
using Taloran.Client.Data;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client;

/// <summary>Creates accounts for new players and signs in existing ones.</summary>
public sealed class LoginClient(MetagameClientQueue queue)
{
    public void CreatePlayer(Action<AuthenticateResponse> success, Action<string> failure) =>
        queue.Request(Routes.CreatePlayer, new CreatePlayerRequest { Locale = Region.Id, Content = UnknownContentFilter.KnownContent }, success, failure);

    /// <summary>Signs a player in. If the servers do not know the player, they create a new account.</summary>
    public void AuthenticatePlayer(string accessToken, Action<AuthenticateResponse> success, Action<string> failure) =>
        queue.Request(
            Routes.Authenticate,
            new AuthenticateRequest { AccessToken = accessToken, Locale = Region.Id, Content = UnknownContentFilter.KnownContent },
            success,
            failure);
}
