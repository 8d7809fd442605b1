using Microsoft.AspNetCore.Http;
using Taloran.Backend.Accounts;
using Taloran.Backend.Visitors;

namespace Taloran.Backend.Web;

/// <summary>The ledger as requests over HTTPS reach it: each at the cost of the address from which it comes.</summary>
internal sealed class WebLedger(Ledger ledger)
{
    public Task<T> Do<T>(HttpContext context, Func<Page, T> request) => ledger.Do(request, Visitor.Of(context).Share);
}
