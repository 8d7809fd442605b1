using System.Text;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <summary>The client of the store's server. What it answers is for the player who was there when it was asked.</summary>
internal sealed class StoreServer(OrvalisPlatform platform, PlatformNetworkingOptions? options = null)
{
    /// <summary>The code of errors that come from the server or the line to it.</summary>
    public const string ResponseError = "ResponseError";

    private readonly ServiceClient _service = new(platform.NetworkClient, PlatformServiceHosts.StoreHost, options);

    public async Task<Result<TAnswer>> Ask<TAsk, TAnswer>(Endpoint<TAsk, TAnswer> endpoint, TAsk ask)
    {
        var customer = new Customer(platform);
        var asked = _service.Ask(endpoint, ask);
        if (endpoint.Method != HTTPMethod.Get)
            platform.Find<IBalanceKeeper>()?.Await(asked);
        var answer = await asked;
        if (!customer.IsHere)
            return Result<TAnswer>.Error(Customer.Gone);
        return answer.SelectError(static error =>
        {
            var refusal = (ServiceException)error!;
            var details = new Dictionary<string, object?> { ["statusCode"] = refusal.Code, ["response"] = Encoding.UTF8.GetString(refusal.Body) };
            if (refusal.InnerException != null)
                details["deserializationException"] = refusal.InnerException.ToString();
            return new Error(ResponseError, refusal.Message, details);
        });
    }
}
