using Newtonsoft.Json;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Account;

internal static class AccountEndpoints
{
    public static readonly Endpoint<CreateRequest, CreateResponse> Create = Endpoint.Post<CreateRequest, CreateResponse>("/accounts");

    public static readonly Endpoint<AuthenticateRequest, AuthenticateResponse> Authenticate =
        Endpoint.Post<AuthenticateRequest, AuthenticateResponse>("/accounts:authenticate");

    /// <summary>Returns the account that is associated with a provider's user.</summary>
    public static readonly Endpoint<ProviderBinding, ProviderAccount> Recover = Endpoint.Get<ProviderBinding, ProviderAccount>(
        static request => $"/providers/{request.ProviderName}/accounts",
        static request => [("tenantId", request.TenantId), ("providerUserId", request.ProviderUserId), ("providerUserToken", request.ProviderUserToken)]);

    public static readonly Endpoint<ProviderBinding, ProviderAccount> Associate = Endpoint.Post<ProviderBinding, ProviderAccount>(
        static request => $"/providers/{request.ProviderName}/accounts");

    public static readonly Endpoint<ProviderBinding, ProviderAccount> Disassociate = Endpoint.Put<ProviderBinding, ProviderAccount>(
        static request => $"/providers/{request.ProviderName}/accounts",
        static request => new { request.TenantId, request.AccountId });

    public static readonly Endpoint<(string TenantId, string AccountId), GetPlayerProvidersResponse> Providers =
        Endpoint.Get<(string TenantId, string AccountId), GetPlayerProvidersResponse>(
            static request => $"/accounts/{request.AccountId}/providers",
            static request => [("tenantId", request.TenantId)]);
}

internal sealed record CreateRequest(string TenantId, string Id, PlayerAccountData AccountData);

internal sealed record CreateResponse(PlayerAccount? Account);

internal sealed record AuthenticateRequest(string TenantId, string AccountId, string SecurityToken, PlayerAccountData AccountData);

internal sealed record AuthenticateResponse(string? AccountId);

/// <summary>A provider's user, and the account that is or will be associated with it.</summary>
internal sealed record ProviderBinding(
    [property: JsonIgnore] string ProviderName,
    string TenantId,
    string? ProviderUserId,
    string? ProviderUserToken,
    string? AccountId);

internal sealed record ProviderAccount(PlayerAccount? Account, IReadOnlyList<Provider?>? Providers);

internal sealed record GetPlayerProvidersResponse(IReadOnlyList<Provider?>? Providers);

internal sealed record Provider(string ProviderName = "", string? ProviderUserId = null);
