/*
 * Signs the player in to Facebook and uses that login to recover or link a game account through
 * the request queue. Both account requests pass through Login first, so that a token is there when
 * CreateRequest reads it. Outcomes reach the caller only through the callbacks.
 */
using Engine;
using Logging;
using Qel.Modules.Device;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client.Account;

/// <summary>Links game accounts to Facebook accounts.</summary>
public sealed class FacebookSyncProvider(MetagameClientQueue queue) : ISyncProvider
{
    private const string LogTag = "FacebookSyncProvider";
    private const string Name = "facebook";

    private static readonly string[] Permissions = ["public_profile"];

    /// <summary>
    /// Read during construction, so the engine host must already exist by then.
    /// </summary>
    private readonly FacebookSdk _sdk = EngineHost.Current!.Service<FacebookSdk>();

    public bool IsEnabled => true;

    public bool IsLogged => _sdk is { IsInitialized: true, IsLoggedIn: true };

    public string UserId => IsLogged ? _sdk.CurrentAccessToken!.UserId : "";

    public void Login(Action success, Action failure)
    {
        // Init receives Login itself as a callback, so the call starts over and then reuses an
        // existing login or asks for one.
        if (!_sdk.IsInitialized)
            _sdk.Init(() => Login(success, failure), static _ => { });
        else if (IsLogged)
            success();
        else
            _sdk.LogInWithReadPermissions(Permissions, result => HandleLoginResult(result, success, failure));
    }

    public void Logout() => _sdk.LogOut();

    /// <summary>
    /// Failure hides the cause: a login error and a rejected request look the same to the caller.
    /// </summary>
    public void GetPlayer(Action<PlayerRecoveryInfo> success, Action failure) => Login(
        () => queue.Request(
            Routes.RecoverAccount,
            CreateRequest(),
            reply => success(new PlayerRecoveryInfo(reply.AccessToken, reply.Name, reply.Experience, reply.Id)),
            _ => failure()),
        failure);

    public void SyncPlayer(Action success, Action failure) => Login(
        () => queue.Request(Routes.LinkAccount, CreateRequest(), _ => success(), _ => failure()),
        failure);

    /// <summary>
    /// Callers cannot count on a callback, because a cancelled login invokes neither.
    /// </summary>
    private static void HandleLoginResult(FacebookLoginResult result, Action success, Action failure)
    {
        if (result.AccessToken != null)
        {
            success();
            return;
        }
        Logger.LogWarn(LogTag, result.Error ?? "OnLogin Cancelled");
        // Without an error, the player has cancelled the login, and there is nothing to report.
        if (result.Error != null)
            failure();
    }

    /// <summary>
    /// Call this only after a successful login, since it dereferences the current token.
    /// </summary>
    private AccountRequest CreateRequest() => new() { Provider = Name, ProviderId = UserId, Token = _sdk.CurrentAccessToken!.TokenString };
}
