namespace Orvalis.Platform.Networking;

/// <summary>The status codes of requests that timed out or could not be sent.</summary>
public enum NetworkError
{
    /// <summary>The request could not be sent.</summary>
    InternalError = -1,

    Timeout = -2,
}
