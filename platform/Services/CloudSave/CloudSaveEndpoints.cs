using Newtonsoft.Json.Linq;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.CloudSave;

/// <summary>The endpoints of the cloud-save service, for documents of one type.</summary>
internal static class CloudSaveEndpoints<T>
{
    public static readonly Endpoint<Ask, Answer> Fetch = Endpoint.Get<Ask, Answer>(
        static ask => $"/documents/{ask.DocumentId}",
        static ask => [("tenant_id", ask.TenantId), ("account_id", ask.AccountId)]);

    public static readonly Endpoint<Ask, PublicAnswer> FetchPublic = Endpoint.Post<Ask, PublicAnswer>(
        static ask => $"/get-public-documents/{ask.DocumentId}",
        static ask => new { tenant_id = ask.TenantId, account_id = ask.AccountId, public_account_ids = ask.PublicAccountIds });

    public static readonly Endpoint<Ask, PublishedDocument> Publish = Endpoint.Post<Ask, PublishedDocument>(static ask => $"/documents/{ask.DocumentId}", Describe);

    public static readonly Endpoint<Ask, PublishedDocument> PublishPublic = Endpoint.Post<Ask, PublishedDocument>(static ask => $"/public-documents/{ask.DocumentId}", Describe);

    // A document is the game's own: its names stay as they are.
    private static object Describe(Ask ask) =>
        new { tenant_id = ask.TenantId, account_id = ask.AccountId, device_id = ask.DeviceId, document = JToken.FromObject(ask.Document!) };

    internal sealed record Ask(string DocumentId, string TenantId, string AccountId, string DeviceId)
    {
        public T? Document { get; init; }

        public IReadOnlyList<string> PublicAccountIds { get; init; } = [];
    }

    internal sealed record Answer(CloudSaveDocument<T>? Document);

    internal sealed record PublicAnswer(IReadOnlyList<PublicDocument<T>>? Documents);
}
