using System.Collections.Specialized;
using System.Globalization;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Networking;

/// <summary>A REST client of one service.</summary>
/// <param name="host">The machine that answers for the service, from <see cref="PlatformServiceHosts"/>, or the address that a game has given.</param>
internal sealed class ServiceClient(IPlatformNetworking networking, string host, PlatformNetworkingOptions? options = null)
{
    private readonly string _address = host.Contains("://") ? host : $"https://{host}";

    /// <summary>Headers that this service wants beside the usual ones.</summary>
    public NameValueCollection? Headers { get; init; }

    /// <summary>A gate: requests wait for this task, without a limit.</summary>
    public Task Ready { get; init; } = Task.CompletedTask;

    /// <summary>Says which statuses mean success, whatever the body holds. Without it every 2xx status does, if the body can be read.</summary>
    public Func<int, bool>? Accepts { get; init; }

    /// <summary>Whether an answer without a body, such as a 204, means that there is nothing and no failure.</summary>
    public bool TakesNothing { get; init; }

    /// <summary>What the service answered; a failure is a <see cref="ServiceException"/>.</summary>
    public async Task<Result<TAnswer>> Ask<TAsk, TAnswer>(Endpoint<TAsk, TAnswer> endpoint, TAsk ask)
    {
        var response = await Send(endpoint, ask);
        if (response.Error != null || Accepts?.Invoke(response.StatusCode) == false)
            return Result<TAnswer>.Error(new ServiceException(response.StatusCode, $"{response.Error ?? "Unexpected answer"} ({response.StatusCode})", body: response.RawData) { Reason = response.Error });
        return response.DeserializationException is { } error && Accepts == null && !(TakesNothing && response.RawData is not { Length: > 0 })
            ? Result<TAnswer>.Error(new ServiceException(response.StatusCode, $"Failed to deserialize the server response. Error={error.Message}", error, response.RawData))
            : Result<TAnswer>.Success(response.Data!);
    }

    /// <summary>The whole response, for callers that need the status.</summary>
    public async Task<PlatformNetworkResponse<TAnswer>> Send<TAsk, TAnswer>(Endpoint<TAsk, TAnswer> endpoint, TAsk ask)
    {
        await Ready;
        var manner = endpoint.IsSentOnce ? (options ?? networking.DefaultOptions) with { ExponentialBackoffMaxAttempts = 1 } : options;
        var answered = new TaskCompletionSource<PlatformNetworkResponse<TAnswer>>();
        try
        {
            var body = endpoint.Body?.Invoke(ask) is { } content ? JToken.FromObject(content, PlatformJson.Writer) : null;
            networking.SendRequest<TAnswer>(endpoint.Method, _address + endpoint.Path(ask), manner, body, Collect(endpoint.Query?.Invoke(ask)), Headers, answered.SetResult);
        }
        catch (Exception fault)
        {
            // A game's own document may be one that nobody can write.
            return PlatformNetworkResponse<TAnswer>.Refuse(fault);
        }
        return await answered.Task;
    }

    private static NameValueCollection? Collect(IEnumerable<(string Name, object? Value)>? query)
    {
        if (query == null)
            return null;
        var collected = new NameValueCollection();
        foreach (var (name, value) in query)
            collected.Add(name, Convert.ToString(value, CultureInfo.InvariantCulture));
        return collected;
    }
}
