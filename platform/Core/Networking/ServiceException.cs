namespace Orvalis.Platform.Networking;

/// <summary>What a service refused, answered unreadably or never answered.</summary>
/// <param name="code">The HTTP status, or the platform's own code below 0.</param>
public sealed class ServiceException(int code, string message, Exception? inner = null) : Exception(message, inner)
{
    public int Code { get; } = code;
}
