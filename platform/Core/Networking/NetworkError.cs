namespace Orvalis.Platform.Networking;

/// <summary>The status codes of requests that could not be sent or timed out.</summary>
public enum NetworkError
{
    /// <summary>The request could not be sent.</summary>
    InternalError = -1,

    Timeout = -2,
}
