namespace Orvalis.Platform.Networking;

/// <summary>A request to a service, or a login with a provider, has failed.</summary>
/// <param name="code">An HTTP status, 0 without a response, or one of the platform's own negative codes.</param>
/// <param name="body">The body of the response.</param>
public sealed class ServiceException(int code, string message, Exception? inner = null, byte[]? body = null) : Exception(message, inner)
{
    public int Code { get; } = code;

    public byte[] Body { get; } = body ?? [];

    /// <summary>The reason why the request failed, without the status code. Can be null.</summary>
    public string? Reason { get; init; }

    /// <summary>Creates the same error with the standard message for its status.</summary>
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
