/*
 * Describes the HTTP calls of the cloud-save service for one document type, so that
 * CloudSaveClient only picks an endpoint and fills in a Request. Each endpoint pairs a function
 * for the path with one for the query or body, and both read the same Request. As the class is
 * generic, each document type gets its own set of these static fields.
 */
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.CloudSave;

/// <summary>The endpoints for documents of one type.</summary>
internal static class CloudSaveEndpoints<T>
{
    public static readonly Endpoint<Request, Response> Fetch = Endpoint.Get<Request, Response>(
        static request => $"/documents/{request.DocumentId}",
        static request => [("tenant_id", request.TenantId), ("account_id", request.AccountId)]);

    /// <summary>
    /// Uses POST although it only reads, so the list of accounts travels in the body and not in the
    /// query.
    /// </summary>
    public static readonly Endpoint<Request, PublicResponse> FetchPublic = Endpoint.Post<Request, PublicResponse>(
        static request => $"/get-public-documents/{request.DocumentId}",
        static request => new { tenant_id = request.TenantId, account_id = request.AccountId, public_account_ids = request.PublicAccountIds });

    public static readonly Endpoint<Request, PublishedDocument> Publish = Endpoint.Post<Request, PublishedDocument>(
        static request => $"/documents/{request.DocumentId}",
        CreateBody);

    public static readonly Endpoint<Request, PublishedDocument> PublishPublic = Endpoint.Post<Request, PublishedDocument>(
        static request => $"/public-documents/{request.DocumentId}",
        CreateBody);

    // Converts the document separately so that the names inside it, which belong to the game, are not changed to camel case.
    private static object CreateBody(Request request) =>
        new { tenant_id = request.TenantId, account_id = request.AccountId, device_id = request.DeviceId, document = JToken.FromObject(request.Document!) };

    internal sealed record Request(string DocumentId, string TenantId, string AccountId, string DeviceId)
    {
        /// <summary>
        /// Must be set before a publish endpoint is called, because JToken.FromObject throws on
        /// null. The fetch endpoints ignore it.
        /// </summary>
        public T? Document { get; init; }

        public IReadOnlyList<string> PublicAccountIds { get; init; } = [];
    }

    internal sealed record Response(CloudSaveDocument<T>? Document);

    internal sealed record PublicResponse(IReadOnlyList<PublicDocument<T>>? Documents);
}
