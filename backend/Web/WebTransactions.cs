using Microsoft.AspNetCore.Http;
using Taloran.Backend.Accounts;
using Taloran.Backend.Limits;

namespace Taloran.Backend.Web;

/// <summary>The ledger as requests over HTTPS reach it: each at the cost of the address from which it comes.</summary>
internal sealed class WebTransactions(PlayerDatabase database)
{
    public Task<T> Run<T>(HttpContext context, Func<Transaction, T> request) => database.RunTransaction(request, ClientAddress.Of(context).Share);

    /// <summary>Answers a request in JSON.</summary>
    /// <param name="describeError">Says a refusal in the words of the service that was asked.</param>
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
