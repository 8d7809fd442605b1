namespace Orvalis.Platform.Networking;

/// <summary>The status codes for failures without an HTTP status.</summary>
public enum NetworkError
{
    /// <summary>The request could not be sent.</summary>
    InternalError = -1,

    Timeout = -2,
}
