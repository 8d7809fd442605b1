namespace Engine.Services;

/// <summary>Sends HTTP requests.</summary>
public interface IWebClient
{
    /// <summary>Sends a request. Errors are not thrown but returned as part of the response. Only cancellation throws an exception.</summary>
    Task<WebResponse> Send(WebRequest request, CancellationToken token = default);

    /// <summary>False if no server can respond because there is no network connection.</summary>
    bool IsReachable => true;
}

public sealed record WebRequest(string Method, Uri Address)
{
    /// <summary>One value for each name. The names are not case-sensitive.</summary>
    public Dictionary<string, string> Headers { get; init; } = new(StringComparer.OrdinalIgnoreCase);

    public byte[] Body { get; init; } = [];

    /// <summary>The time limit for the whole request, including the response.</summary>
    public TimeSpan Timeout { get; init; } = TimeSpan.FromSeconds(30);

    /// <summary>The maximum number of bytes in the response. A longer response counts as a failure.</summary>
    public int SizeLimit { get; init; } = 32 * 1024 * 1024;
}

/// <summary>The response to an HTTP request.</summary>
/// <param name="Status">The status code, or 0 if no complete response arrived.</param>
/// <param name="Body">The content. Error responses can have one too.</param>
/// <param name="Error">The error message, or null if the request succeeded.</param>
public sealed record WebResponse(int Status, byte[] Body, string? Error);
