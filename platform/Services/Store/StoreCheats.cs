/*
 * Sends subscription commands to the store's server: Subscribe takes a SKU, the others act on a
 * transaction ID, and all go through Send. The commands leave StoreCache untouched.
 */
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Economy;

/// <summary>Lets developers test the life cycle of a subscription on the store's server without paying.</summary>
internal sealed class StoreCheats(OrvalisPlatform platform)
{
    /// <summary>
    /// Separate from the client in Store, which is built without networking options.
    /// </summary>
    private readonly StoreServer _server = new(platform, PlatformNetworkingOptions.Default);

    public Task<Result> Subscribe(string sku) => Send($"Subscribing {sku}", StoreEndpoints.Subscribe, sku);

    public Task<Result> RenewSubscription(string transactionId) => Send($"Renewing subscription {transactionId}", StoreEndpoints.RenewSubscription, transactionId);

    public Task<Result> EndSubscription(string transactionId) => Send($"Ending subscription {transactionId}", StoreEndpoints.EndSubscription, transactionId);

    public Task<Result> RestoreSubscription(string transactionId) =>
        Send($"Restoring subscription {transactionId}", StoreEndpoints.RestoreSubscription, transactionId);

    private async Task<Result> Send(string description, Endpoint<string, object> endpoint, string subject)
    {
        platform.Logger.LogDebug($"[Store] {description} on server.");
        // Drops the content of the response and keeps only the success or the error.
        return (await _server.Call(endpoint, subject)).WithoutValue();
    }
}
