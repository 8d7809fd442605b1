using Newtonsoft.Json;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform;

/// <summary>
/// Stores documents for the player's account in the cloud. A failed call returns a <see cref="Networking.ServiceException"/>.
/// </summary>
public interface IPlatformCloudSave
{
    Task<Result<CloudSaveDocument<T>?>> FetchDocument<T>(string documentId);

    Task<Result<PublishedDocument?>> PublishDocument<T>(string documentId, T document);
}

/// <param name="TimestampInMilliseconds">The time of publication, as Unix time.</param>
public sealed record CloudSaveDocument<T>(
    string DocumentId,
    [property: JsonProperty("timestampMilli")] long TimestampInMilliseconds,
    [property: JsonConverter(typeof(LenientJsonConverter))] T Data);

public sealed record PublishedDocument(
    string DocumentId = "",
    [property: JsonProperty("timestampMilli")] long TimestampInMilliseconds = 0);

/// <summary>A document that other players can read.</summary>
public sealed record PublicDocument<T>(string? AccountId, [property: JsonConverter(typeof(LenientJsonConverter))] T? Data);
