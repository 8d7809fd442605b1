using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Economy;

/// <summary>Lets developers go through the life of a subscription at the store's server, without a payment.</summary>
internal sealed class StoreCheats(OrvalisPlatform platform)
{
    private readonly StoreServer _server = new(platform, PlatformNetworkingOptions.Default);

    public Task<Result> Subscribe(string sku) => Ask($"Subscribing {sku}", StoreRoutes.Subscribe, sku);

    public Task<Result> RenewSubscription(string transactionId) => Ask($"Renewing subscription {transactionId}", StoreRoutes.RenewSubscription, transactionId);

    public Task<Result> EndSubscription(string transactionId) => Ask($"Ending subscription {transactionId}", StoreRoutes.EndSubscription, transactionId);

    public Task<Result> RestoreSubscription(string transactionId) => Ask($"Restoring subscription {transactionId}", StoreRoutes.RestoreSubscription, transactionId);

    private async Task<Result> Ask(string what, Route<string, object> route, string subject)
    {
        platform.Logger.LogDebug($"[Store] {what} on server.");
        return (await _server.Ask(route, subject)).WithoutValue();
    }
}
