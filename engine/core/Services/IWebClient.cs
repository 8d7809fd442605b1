namespace Engine.Services;

/// <summary>Sends requests to other machines over HTTP.</summary>
public interface IWebClient
{
    /// <summary>Sends a request. Unless that is cancelled it ends with a response: failures are told in it and never thrown.</summary>
    Task<WebResponse> Send(WebRequest request, CancellationToken token = default);

    /// <summary>Whether there is a network at all; without one nobody would answer.</summary>
    bool IsReachable => true;
}

/// <summary>What is asked of another machine.</summary>
public sealed record WebRequest(string Method, Uri Address)
{
    /// <summary>One value for each name, whatever its letter case.</summary>
    public Dictionary<string, string> Headers { get; init; } = new(StringComparer.OrdinalIgnoreCase);

    public byte[] Body { get; init; } = [];

    /// <summary>How long to wait for the whole response.</summary>
    public TimeSpan Timeout { get; init; } = TimeSpan.FromSeconds(30);

    /// <summary>How many bytes the response may have; a longer one counts as a failure.</summary>
    public int SizeLimit { get; init; } = 32 * 1024 * 1024;
}

/// <summary>What another machine answered.</summary>
/// <param name="Status">The status, or 0 when there was no response.</param>
/// <param name="Body">What came with it, also with errors.</param>
/// <param name="Error">What went wrong, or null.</param>
public sealed record WebResponse(int Status, byte[] Body, string? Error);
