using System.Collections.Specialized;

namespace Orvalis.Platform.Networking;

/// <summary>The HTTP client of all platform services.</summary>
public interface IPlatformNetworking
{
    /// <summary>Those of requests that bring none of their own.</summary>
    PlatformNetworkingOptions DefaultOptions => PlatformNetworkingOptions.Default;

    /// <summary>Sends a request, with retries when the other side fails. Any thread may call.</summary>
    /// <param name="options">Replaces the usual options as a whole.</param>
    /// <param name="body">Goes out as JSON.</param>
    /// <param name="callback">Called once, on the main thread; at once when the request makes no sense.</param>
    void SendRequest<T>(
        HTTPMethod method,
        string url,
        PlatformNetworkingOptions? options = null,
        object? body = null,
        NameValueCollection? queryParams = null,
        NameValueCollection? headers = null,
        Action<PlatformNetworkResponse<T>>? callback = null);
}
