namespace Engine.Services;

/// <summary>Asks other machines for something over HTTP.</summary>
public interface IWebClient
{
    /// <summary>Sends a request. It always ends with an answer: failures are told in it and never thrown.</summary>
    Task<WebAnswer> Send(WebQuestion question, CancellationToken token = default);
}

/// <summary>What is asked of another machine.</summary>
public sealed record WebQuestion(string Method, Uri Address)
{
    /// <summary>One value for each name, whatever its letter case.</summary>
    public Dictionary<string, string> Headers { get; init; } = new(StringComparer.OrdinalIgnoreCase);

    public byte[] Body { get; init; } = [];

    /// <summary>How long to wait for the whole answer.</summary>
    public TimeSpan Patience { get; init; } = TimeSpan.FromSeconds(30);
}

/// <summary>What another machine answered.</summary>
/// <param name="Status">The answer's status, or 0 when there was none.</param>
/// <param name="Body">What came with it, also with errors.</param>
/// <param name="Error">What went wrong, or null.</param>
public sealed record WebAnswer(int Status, byte[] Body, string? Error);
