/*
 * Sends requests to the store's host and turns a failure into an Error that carries the status
 * code and the response text. Call notes the current player, starts the request, lets the balance
 * tracker follow it and checks the player again before it returns anything.
 */
using System.Text;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <summary>The client for the store's server. A call fails if another player signs in before the response arrives.</summary>
internal sealed class StoreServer(OrvalisPlatform platform, PlatformNetworkingOptions? options = null)
{
    /// <summary>The code of errors from the server or the connection.</summary>
    public const string ResponseError = "ResponseError";

    private readonly ServiceClient _service = new(platform.NetworkClient, PlatformServiceHosts.StoreHost, options);

    public async Task<Result<TResponse>> Call<TRequest, TResponse>(Endpoint<TRequest, TResponse> endpoint, TRequest request)
    {
        // Must be created before the wait, or an account change during the request would go
        // unnoticed.
        var customer = new Customer(platform);
        var pending = _service.Call(endpoint, request);
        // The tracker receives the request while it is still pending. GET requests are left out.
        if (endpoint.Method != HTTPMethod.Get)
            platform.Find<IBalanceTracker>()?.TrackPurchase(pending);
        var response = await pending;
        // Even a success is discarded here, though the server may have carried out the request.
        if (!customer.IsSignedIn)
            return Result<TResponse>.Error(Customer.AccountChanged);
        return response.SelectError(static error =>
        {
            var serviceError = (ServiceException)error!;
            var details = new Dictionary<string, object?> { ["statusCode"] = serviceError.Code, ["response"] = Encoding.UTF8.GetString(serviceError.Body) };
            if (serviceError.InnerException != null)
                details["deserializationException"] = serviceError.InnerException.ToString();
            return new Error(ResponseError, serviceError.Message, details);
        });
    }
}
