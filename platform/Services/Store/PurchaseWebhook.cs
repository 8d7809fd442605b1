using System.Collections.Specialized;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <summary>Reports payments to the store's server in test environments, where no app store does that.</summary>
internal sealed class PurchaseWebhook(OrvalisPlatform platform, string credential)
{
    private static readonly Endpoint<JObject, object> NewPurchase = Endpoint.Post<JObject, object>("/v1/webhooks/purchases");

    private readonly ServiceClient _service = new(platform.NetworkClient, $"{PlatformServiceHosts.StoreHost}:8002") { Headers = new NameValueCollection { ["Authorization"] = $"Basic {credential}" } };

    /// <summary>Notifies the server of a payment. Returns the error if that fails, or null.</summary>
    /// <param name="player">The ID of the account that has paid.</param>
    public async Task<Error?> SendNewPurchase(IapOrder order, string player, IReadOnlyDictionary<string, string>? customGameData)
    {
        var response = await _service.Send(NewPurchase, CreateBody(order, player, customGameData ?? new Dictionary<string, string>()));
        return response.StatusCode == 200 ? null : new Error("WebhookNotifierError", response.Error ?? $"Webhook response was {response.StatusCode} instead of 200 OK.");
    }

    private JObject CreateBody(IapOrder order, string player, IReadOnlyDictionary<string, string> customGameData)
    {
        var identification = platform.Identification;
        // The game's own data can contain these names as placeholders.
        var placeholders = new Dictionary<string, string>
        {
            ["TRANSACTION_ID"] = order.TransactionId,
            ["SKU"] = order.Sku,
            ["PRODUCT_ID"] = order.ProductId ?? "",
            ["BUNDLE_ID"] = identification.BundleId,
            ["ACCOUNT_ID"] = player,
            ["TENANT_ID"] = identification.TenantId,
        };
        var payload = new JObject();
        foreach (var (key, value) in customGameData)
            payload[placeholders.GetValueOrDefault(key, key)] = placeholders.GetValueOrDefault(value, value);
        payload[StoreEndpoints.ProductIdKey] = order.ProductId;
        payload[StoreEndpoints.AccountIdKey] = player;
        payload[StoreEndpoints.TenantIdKey] = identification.TenantId;
        return JObject.FromObject(new
        {
            purchaseRequest = new
            {
                customGamePayload = payload,
                purchase = new
                {
                    id = order.TransactionId,
                    bundleId = identification.BundleId,
                    latestSku = order.Sku,
                    originalSku = order.Sku,
                    latestPlayerId = player,
                    originalPlayerId = player,
                    purchaseType = "PURCHASE_TYPE_PRODUCT",
                    environment = "ENVIRONMENT_SANDBOX",
                    store = "STORE_APPLE",
                    isTrialPeriod = false,
                    purchaseTime = "2023-04-28T13:22:39.000Z",
                    cancellationTime = "1970-01-01T00:00:00.000Z",
                    expirationTime = "1970-01-01T00:00:00.000Z",
                },
                eventType = "EVENT_TYPE_NEW_PURCHASE",
            },
        });
    }
}
