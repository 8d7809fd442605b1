namespace Orvalis.Platform.Networking;

/// <summary>What a service refused, answered unreadably or never answered.</summary>
/// <param name="code">The HTTP status, or the platform's own code below 0.</param>
/// <param name="body">What came with the refusal.</param>
public sealed class ServiceException(int code, string message, Exception? inner = null, byte[]? body = null) : Exception(message, inner)
{
    public int Code { get; } = code;

    public byte[] Body { get; } = body ?? [];

    /// <summary>The message without the status; null when the answer could not be read.</summary>
    public string? Reason { get; init; }

    /// <summary>The same error in the words that several services share.</summary>
    public static ServiceException InPlainWords(Exception? error)
    {
        var code = (error as ServiceException)?.Code ?? 0;
        return new ServiceException(code, code switch
        {
            400 => "bad request",
            401 => "unauthorized",
            404 => "not found",
            500 => "internal server error",
            _ => $"unexpected error: {code}",
        }, error);
    }
}
