namespace Qel.Modules.Networking;

public sealed record PlatformNetworkResponse<T>
{
    public const int InternalError = -1;
    public const int Timeout = -2;

    /// <summary>The parsed body of the response, or the default value if the body could not be parsed.</summary>
    public T? Data { get; init; }

    public byte[]? RawData { get; init; }

    /// <summary>The HTTP status: 0 without a response, -1 if the request was never sent, and -2 after a timeout.</summary>
    public int StatusCode { get; init; }

    public string? Error { get; init; }

    /// <summary>Why the body could not be read, or null.</summary>
    public Exception? DeserializationException { get; init; }

    /// <summary>Returns the response for a request that cannot be sent.</summary>
    public static PlatformNetworkResponse<T> Refuse(Exception fault) => new() { StatusCode = InternalError, Error = fault.Message };
}
