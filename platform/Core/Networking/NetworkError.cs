namespace Orvalis.Platform.Networking;

/// <summary>The status codes of responses that did not come from a server.</summary>
public enum NetworkError
{
    /// <summary>The request could not be sent.</summary>
    InternalError = -1,

    Timeout = -2,
}
