using System.Globalization;
using Taloran.Shared.Protos;

namespace Taloran.Backend;

/// <summary>Ends a request without having changed anything. The code tells clients whether asking again would help.</summary>
public sealed class ApiException(string code, string message) : Exception(message)
{
    private const string StorageFullCode = "KAR-503";

    public string Code { get; } = code;

    /// <summary>The same as a status of HTTP.</summary>
    public int HttpStatus => int.Parse(Code.AsSpan(4), CultureInfo.InvariantCulture);

    /// <summary>What it means to somebody who has not signed in: where there is no room for new players, they can only wait.</summary>
    public ApiException ForSignedOutClient => Code == StorageFullCode ? Maintenance(Message) : this;

    public static ApiException Invalid(string message) => new("KAR-400", message);

    public static ApiException Unauthorized(string message) => new("KAR-401", message);

    public static ApiException NotFound(string message) => new("KAR-404", message);

    public static ApiException Conflict(string message) => new("KAR-409", message);

    /// <summary>Tells another server that asking a different one may help.</summary>
    public static ApiException Misdirected(string message) => new(ApiErrorCodes.Misdirected, message);

    /// <summary>Shows players a maintenance break, after which their devices ask again.</summary>
    public static ApiException Maintenance(string message) => new("TVR-503", message);

    /// <summary>There is no room for what is asked; all else goes on.</summary>
    public static ApiException StorageFull(string message) => new(StorageFullCode, message);

    public static ApiException TooManyRequests(string message) => new("KAR-429", message);
}
