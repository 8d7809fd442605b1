using System.Collections.Specialized;

namespace Orvalis.Platform.Networking;

/// <summary>The HTTP client of all platform services.</summary>
public interface IPlatformNetworking
{
    /// <summary>The options for requests that do not specify any.</summary>
    PlatformNetworkingOptions DefaultOptions => PlatformNetworkingOptions.Default;

    /// <summary>Sends a request and retries it if the server fails or cannot be reached. Can be called on any thread.</summary>
    /// <param name="options">If specified, none of the default options apply.</param>
    /// <param name="body">Sent as JSON.</param>
    /// <param name="callback">
    /// Called once, on the main thread. An invalid method or body is reported immediately, on the calling thread.
    /// </param>
    void SendRequest<T>(
        HTTPMethod method,
        string url,
        PlatformNetworkingOptions? options = null,
        object? body = null,
        NameValueCollection? queryParams = null,
        NameValueCollection? headers = null,
        Action<PlatformNetworkResponse<T>>? callback = null);
}
