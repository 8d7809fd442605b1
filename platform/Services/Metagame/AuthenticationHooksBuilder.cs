using Orvalis.Platform.Metagame.Hooks;

namespace Orvalis.Platform.Metagame.Authentication;

/// <summary>
/// Collects a game's hooks for creating players and signing them in to a metagame server. The hooks add data to the requests
/// and read data from the responses.
/// </summary>
public sealed class AuthenticationHooksBuilder(IHookSerializer serializer)
{
    private readonly List<Hook> _requestCreate = [];
    private readonly List<Hook> _requestAuthenticate = [];
    private readonly List<Hook> _responseCreate = [];
    private readonly List<Hook> _responseAuthenticate = [];

    public void AddCreateArgHook(NoArgsHook hook) => AddRequestCreateHook(hook);

    public void AddRequestCreateHook(NoArgsHook hook) => _requestCreate.Add(hook);

    public void AddAuthenticateArgHook(SingleArgHook<IReadOnlyPlayer> hook) => AddRequestAuthenticateHook(hook);

    public void AddRequestAuthenticateHook(SingleArgHook<IReadOnlyPlayer> hook) => _requestAuthenticate.Add(hook);

    public void AddCreateHook(Hook hook) => AddResponseCreateHook(hook);

    public void AddResponseCreateHook(Hook hook) => _responseCreate.Add(hook);

    public void AddAuthenticateHook(Hook hook) => AddResponseAuthenticateHook(hook);

    public void AddResponseAuthenticateHook(Hook hook) => _responseAuthenticate.Add(hook);

    /// <summary>Returns the hooks for each event, including hooks that are added later.</summary>
    public AuthenticationHooks Build() => new(
        new HookPool(serializer, _requestCreate),
        new HookPool(serializer, _requestAuthenticate),
        new HookPool(serializer, _responseCreate),
        new HookPool(serializer, _responseAuthenticate));
}

/// <summary>Identifies sign-in errors. The store has a class of the same name.</summary>
public static class Errors
{
    public static bool IsAccountBanned(MetagameServerError error) => error.Code == "403";

    public static bool IsLoginConflict(MetagameServerError error) => error.Code == "409";
}

/// <param name="ResponseCreate">Call it with the response's payload, the new player and the server's time as a <see cref="long"/>.</param>
public sealed record AuthenticationHooks(HookPool RequestCreate, HookPool RequestAuthenticate, HookPool ResponseCreate, HookPool ResponseAuthenticate);
