namespace Orvalis.Platform.Networking;

/// <summary>What a response has for a status when no server gave it one.</summary>
public enum NetworkError
{
    /// <summary>The request made no sense and was never sent.</summary>
    InternalError = -1,

    Timeout = -2,
}
