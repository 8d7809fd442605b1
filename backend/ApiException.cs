using System.Globalization;
using Taloran.Shared.Protos;

namespace Taloran.Backend;

/// <summary>An error that ends a request and discards its changes. The code tells clients whether to retry.</summary>
public sealed class ApiException(string code, string message) : Exception(message)
{
    private const string StorageFullCode = "KAR-503";

    public string Code { get; } = code;

    /// <summary>The HTTP status at the end of the code.</summary>
    public int HttpStatus => int.Parse(Code.AsSpan(4), CultureInfo.InvariantCulture);

    /// <summary>
    /// The error to send to a client that has not signed in. If there is no disk space for new players, this is a maintenance
    /// notice, so that the client retries later.
    /// </summary>
    public ApiException ForSignedOutClient => Code == StorageFullCode ? Maintenance(Message) : this;

    public static ApiException Invalid(string message) => new("KAR-400", message);

    public static ApiException Unauthorized(string message) => new("KAR-401", message);

    public static ApiException NotFound(string message) => new("KAR-404", message);

    public static ApiException Conflict(string message) => new("KAR-409", message);

    /// <summary>Tells a battle server that a different account server may have the players' accounts.</summary>
    public static ApiException Misdirected(string message) => new(ApiErrorCodes.Misdirected, message);

    /// <summary>Shows players a maintenance notice. Their clients retry later.</summary>
    public static ApiException Maintenance(string message) => new("TVR-503", message);

    /// <summary>There is no disk space for the request's new data. Requests that store no new data still work.</summary>
    public static ApiException StorageFull(string message) => new(StorageFullCode, message);

    public static ApiException TooManyRequests(string message) => new("KAR-429", message);
}
