using Orvalis.Platform.Networking;

namespace Orvalis.Platform.CloudSave;

internal sealed class CloudSaveClient(IPlatformNetworking networking, IPlatformIdentification identification) : IPlatformCloudSave
{
    private readonly ServiceClient _service = new(networking, PlatformServiceHosts.CloudSaveHost) { TakesNothing = true };

    public async Task<Result<CloudSaveDocument<T>?>> FetchDocument<T>(string documentId)
    {
        var answer = await _service.Ask(CloudSaveEndpoints<T>.Fetch, About<T>(documentId));
        return answer.Select(static found => found?.Document);
    }

    public Task<Result<PublishedDocument?>> PublishDocument<T>(string documentId, T document) =>
        _service.Ask(CloudSaveEndpoints<T>.Publish, About<T>(documentId) with { Document = document })!;

    /// <summary>The document of that id of each player who has published one.</summary>
    public async Task<Result<IReadOnlyList<PublicDocument<T>>>> FetchPublicDocuments<T>(string documentId, IReadOnlyList<string> accountIds)
    {
        var answer = await _service.Ask(CloudSaveEndpoints<T>.FetchPublic, About<T>(documentId) with { PublicAccountIds = accountIds });
        return answer.Select(static found => found?.Documents ?? []);
    }

    public Task<Result<PublishedDocument?>> PublishPublicDocument<T>(string documentId, T document) =>
        _service.Ask(CloudSaveEndpoints<T>.PublishPublic, About<T>(documentId) with { Document = document })!;

    private CloudSaveEndpoints<T>.Ask About<T>(string documentId) => new(documentId, identification.TenantId, identification.Player.AccountId, identification.DeviceId);
}
