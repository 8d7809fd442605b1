/*
 * Reads and writes the player's documents in the cloud-save service, both private ones and ones
 * that other players can read. Each method builds a request with CreateRequest, adds what its
 * endpoint needs through a with expression, and sends it through the one shared ServiceClient.
 */
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.CloudSave;

internal sealed class CloudSaveClient(IPlatformNetworking networking, IPlatformIdentification identification) : IPlatformCloudSave
{
    /// <summary>
    /// Because empty responses are allowed, a successful call can carry null. The methods below
    /// either handle that or declare it in their result type.
    /// </summary>
    private readonly ServiceClient _service = new(networking, PlatformServiceHosts.CloudSaveHost) { AllowsEmptyResponse = true };

    public async Task<Result<CloudSaveDocument<T>?>> FetchDocument<T>(string documentId)
    {
        var response = await _service.Call(CloudSaveEndpoints<T>.Fetch, CreateRequest<T>(documentId));
        return response.Select(static found => found?.Document);
    }

    public Task<Result<PublishedDocument?>> PublishDocument<T>(string documentId, T document) =>
        _service.Call(CloudSaveEndpoints<T>.Publish, CreateRequest<T>(documentId) with { Document = document })!;

    /// <summary>Returns the players' documents with the given ID. Leaves out players who have not published one.</summary>
    public async Task<Result<IReadOnlyList<PublicDocument<T>>>> FetchPublicDocuments<T>(string documentId, IReadOnlyList<string> accountIds)
    {
        var response = await _service.Call(CloudSaveEndpoints<T>.FetchPublic, CreateRequest<T>(documentId) with { PublicAccountIds = accountIds });
        // A missing response or list becomes an empty list, so callers can enumerate a successful
        // result without a null check.
        return response.Select(static found => found?.Documents ?? []);
    }

    public Task<Result<PublishedDocument?>> PublishPublicDocument<T>(string documentId, T document) =>
        _service.Call(CloudSaveEndpoints<T>.PublishPublic, CreateRequest<T>(documentId) with { Document = document })!;

    /// <summary>
    /// Reads the IDs on every call, so each request carries the current values of the
    /// identification.
    /// </summary>
    private CloudSaveEndpoints<T>.Request CreateRequest<T>(string documentId) =>
        new(documentId, identification.TenantId, identification.Player.AccountId, identification.DeviceId);
}
