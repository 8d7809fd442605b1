using System.Collections.Specialized;
using Engine;
using Engine.Services;
using Newtonsoft.Json;
using Qel.Modules.Networking;

namespace Qel.Modules.IAP.Networking;

/// <summary>How long the store's requests wait for an answer, and how often they are sent.</summary>
/// <param name="RequestTimeoutInSeconds">0 leaves it to the engine.</param>
/// <param name="ExponentialBackoffMaxAttempts">The first one always takes place.</param>
public readonly record struct PlatformNetworkingOptions(int RequestTimeoutInSeconds, int ExponentialBackoffMaxAttempts);

/// <summary>
/// The HTTP client of the device's store, with immediate retries, for what that must know, such as exchange rates.
/// The platform's services have one of the same name.
/// </summary>
public sealed class PlatformNetworking(EngineHost host, PlatformNetworkingOptions defaultOptions = default)
{
    /// <summary>Ends with the last answer; failures are told in it and never thrown.</summary>
    /// <param name="body">Goes out as JSON.</param>
    public async Task<PlatformNetworkResponse<T>> SendRequest<T>(
        HTTPMethod method,
        string url,
        PlatformNetworkingOptions? options = null,
        object? body = null,
        NameValueCollection? queryParams = null,
        NameValueCollection? headers = null)
    {
        try
        {
            var (timeout, attempts) = options ?? defaultOptions;
            var request = new WebRequest(method.ToText(), RequestUri.Build(url, queryParams))
            {
                Body = method.Write(body),
                Headers = { ["Content-Type"] = "application/json; charset=UTF-8" },
            };
            if (timeout > 0)
                request = request with { Timeout = TimeSpan.FromSeconds(timeout) };
            foreach (var name in headers?.AllKeys ?? [])
            {
                if (name != null && headers!.GetValues(name) is { } values)
                    request.Headers[name] = values[^1];
            }
            for (var attempt = 1; ; attempt++)
            {
                var result = new WebAttempt(await host.Web.Send(request));
                if (attempt >= attempts || !result.IsWorthRetrying)
                    return result.Read(JsonConvert.DeserializeObject<T>);
            }
        }
        catch (Exception error)
        {
            return PlatformNetworkResponse<T>.Refuse(error);
        }
    }
}
