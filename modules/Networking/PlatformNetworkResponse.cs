namespace Qel.Modules.Networking;

/// <summary>How a request ended.</summary>
public sealed record PlatformNetworkResponse<T>
{
    public const int InternalError = -1;
    public const int Timeout = -2;

    /// <summary>The answer's body, or the type's default when there is none that fits.</summary>
    public T? Data { get; init; }

    public byte[]? RawData { get; init; }

    /// <summary>The HTTP status; 0 without an answer, -1 for a request that was never sent, -2 after a time-out.</summary>
    public int StatusCode { get; init; }

    /// <summary>What went wrong, or null.</summary>
    public string? Error { get; init; }

    /// <summary>Why the body could not be read, or null.</summary>
    public Exception? DeserializationException { get; init; }

    /// <summary>The response to a request that cannot be sent.</summary>
    public static PlatformNetworkResponse<T> Refuse(Exception fault) => new() { StatusCode = InternalError, Error = fault.Message };
}
