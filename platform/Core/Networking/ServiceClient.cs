using System.Collections.Specialized;
using System.Globalization;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Networking;

/// <summary>A REST client for one service.</summary>
/// <param name="host">A host name, optionally with a port, or a URL.</param>
internal sealed class ServiceClient(IPlatformNetworking networking, string host, PlatformNetworkingOptions? options = null)
{
    private readonly string _address = host.Contains("://") ? host : $"https://{host}";

    /// <summary>Additional headers for this service.</summary>
    public NameValueCollection? Headers { get; init; }

    /// <summary>Requests wait for this task, without a timeout.</summary>
    public Task Ready { get; init; } = Task.CompletedTask;

    /// <summary>Returns whether a 2xx status counts as success. If this is set, an unreadable body is not an error.</summary>
    public Func<int, bool>? IsSuccessStatus { get; init; }

    /// <summary>Whether a response without a body, such as a 204, counts as success without a value.</summary>
    public bool AllowsEmptyResponse { get; init; }

    /// <summary>Calls an endpoint. A failure is a <see cref="ServiceException"/>.</summary>
    public async Task<Result<TResponse>> Call<TRequest, TResponse>(Endpoint<TRequest, TResponse> endpoint, TRequest request)
    {
        var response = await Send(endpoint, request);
        if (response.Error != null || IsSuccessStatus?.Invoke(response.StatusCode) == false)
            return Result<TResponse>.Error(new ServiceException(
                response.StatusCode,
                $"{response.Error ?? "Unexpected response"} ({response.StatusCode})",
                body: response.RawData)
            { Reason = response.Error });
        return response.DeserializationException is { } error && IsSuccessStatus == null && !(AllowsEmptyResponse && response.RawData is not { Length: > 0 })
            ? Result<TResponse>.Error(new ServiceException(response.StatusCode, $"Failed to deserialize the server response. Error={error.Message}", error, response.RawData))
            : Result<TResponse>.Success(response.Data!);
    }

    /// <summary>Calls an endpoint and returns the whole response, for callers that need its status.</summary>
    public async Task<PlatformNetworkResponse<TResponse>> Send<TRequest, TResponse>(Endpoint<TRequest, TResponse> endpoint, TRequest request)
    {
        await Ready;
        var requestOptions = endpoint.IsSentOnce ? (options ?? networking.DefaultOptions) with { ExponentialBackoffMaxAttempts = 1 } : options;
        var completion = new TaskCompletionSource<PlatformNetworkResponse<TResponse>>();
        try
        {
            var body = endpoint.Body?.Invoke(request) is { } content ? JToken.FromObject(content, PlatformJson.Writer) : null;
            networking.SendRequest<TResponse>(
                endpoint.Method,
                _address + endpoint.Path(request),
                requestOptions,
                body,
                ToCollection(endpoint.Query?.Invoke(request)),
                Headers,
                completion.SetResult);
        }
        catch (Exception error)
        {
            // The request may contain an object from the game that cannot be serialised.
            return PlatformNetworkResponse<TResponse>.Refuse(error);
        }
        return await completion.Task;
    }

    private static NameValueCollection? ToCollection(IEnumerable<(string Name, object? Value)>? query)
    {
        if (query == null)
            return null;
        var collected = new NameValueCollection();
        foreach (var (name, value) in query)
            collected.Add(name, Convert.ToString(value, CultureInfo.InvariantCulture));
        return collected;
    }
}
