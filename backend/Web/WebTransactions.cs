using Microsoft.AspNetCore.Http;
using Taloran.Backend.Accounts;
using Taloran.Backend.Limits;

namespace Taloran.Backend.Web;

/// <summary>Runs transactions for HTTPS requests and charges them to the client's address.</summary>
internal sealed class WebTransactions(PlayerDatabase database)
{
    public Task<T> Run<T>(HttpContext context, Func<Transaction, T> request) => database.RunTransaction(request, ClientAddress.Of(context).Share);

    /// <summary>Runs a transaction and returns its result as JSON.</summary>
    /// <param name="describeError">Converts an error to the format of the requested service.</param>
    public async Task<IResult> Respond(HttpContext context, Func<Transaction, object> request, Func<ApiException, object> describeError)
    {
        try
        {
            return Results.Json(await Run(context, request));
        }
        catch (ApiException error)
        {
            return Results.Json(describeError(error), statusCode: error.HttpStatus);
        }
    }
}
