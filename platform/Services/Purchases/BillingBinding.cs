using System.Globalization;
using Engine.Loop;
using Engine.Scenes;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Purchases;

/// <summary>The bridge to the app store, which responds with messages to this component.</summary>
internal sealed class BillingBinding : Component
{
    /// <summary>The name of the object that the app store sends its messages to.</summary>
    public const string ObjectName = "QelBillingManagerBinding";

    private const string Wrapper = "com.orvalisgroup.platform.services.purchases.BillingWrapper";

    private TaskCompletionSource<PurchaseError?>? _start;
    private TaskCompletionSource<Result<string>>? _update;
    private TaskCompletionSource<Result<IReadOnlyList<Purchase>>>? _restoration;
    private (string Sku, TaskCompletionSource<Result<Purchase>> End)? _purchase;
    private Task _finishing = Task.CompletedTask;

    /// <summary>Raised for a purchase that no caller is waiting for. The handler must call <see cref="Finish"/>.</summary>
    public event Action<Purchase>? PendingPurchaseSucceeded;

    public event Action<Purchase>? PaymentOk;

    public IPlatformLogger Logger { private get; set; } = null!;

    /// <summary>
    /// Completes when the app store has loaded the products or reports that purchases are disabled. While the products cannot be
    /// loaded, for example without a network connection, the task stays pending.
    /// </summary>
    public Task<PurchaseError?> Initialize(IReadOnlyCollection<ProductConfiguration> products, IReadOnlyList<string> enabledServices, string deviceId)
    {
        _start ??= new TaskCompletionSource<PurchaseError?>();
        var started = _start.Task;
        Call(
            "init",
            products.Select(static product => product.Sku).ToArray(),
            products.Where(static product => product.ProductType == ProductType.ConsumableInAppPurchase).Select(static product => product.Sku).ToArray(),
            enabledServices.ToArray(),
            false,
            deviceId);
        Logger.LogDebug("[Purchases] Android initialized");
        return started;
    }

    public void SetPlayerId(string playerId) => Call("setCustomPlayerId", playerId);

    public void SetPayload(IEnumerable<KeyValuePair<string, string>> payload) =>
        Call("setCustomPayload", payload.Where(static entry => entry.Key.Length > 0 && !string.IsNullOrEmpty(entry.Value)).ToDictionary());

    public async Task<Result<Purchase>> Buy(PurchaseParams purchase, ProductType type, string? replacedSku)
    {
        // Waits until the previous purchase is finished. Otherwise, buying the same product again immediately would return the previous purchase.
        await _finishing;
        var end = new TaskCompletionSource<Result<Purchase>>();
        _purchase = (purchase.Sku, end);
        if (type == ProductType.Subscription)
            Call("buySubscription", purchase.Sku, purchase.PurchaseLocation, replacedSku);
        else
            Call("buyProduct", purchase.Sku, purchase.PurchaseLocation);
        return await end.Task;
    }

    public Task<Result<IReadOnlyList<Purchase>>> RestorePurchases()
    {
        var end = _restoration ??= new TaskCompletionSource<Result<IReadOnlyList<Purchase>>>();
        Call("restorePurchases");
        return end.Task;
    }

    public Task<Result<string>> RequestProducts()
    {
        var end = _update ??= new TaskCompletionSource<Result<string>>();
        Call("requestProducts");
        return end.Task;
    }

    public string? GetProductsList() => Host.Phone.Call<string?>(Wrapper, "getProductsList");

    /// <summary>Acknowledges a purchase. Until then, the app store reports it again at every start.</summary>
    public void Finish(Purchase purchase, bool isRestored = false) => Call("finishTransaction", purchase.Sku, isRestored);

    // The app store calls these methods by name, so their capitalisation must not change.
    public void onProductsUpdateFinished(string unavailableSkus)
    {
        Logger.LogDebug("[Purchases] Finished loading products");
        Complete(ref _start, null);
        Complete(ref _update, Result<string>.Success(unavailableSkus));
    }

    public void onProductsUpdateFailed(string reason) =>
        Complete(ref _update, Result<string>.Error(new PurchaseError(PurchaseErrorType.ProductsRetrievalFailed, reason)));

    public void onPurchasesDisabled(string reason)
    {
        Logger.LogDebug($"[Purchases] OnPurchasesDisabled: {reason}");
        Complete(ref _start, new PurchaseError(PurchaseErrorType.FailedToInitialize, reason));
    }

    public void onPurchasesRestoreFinished(string result)
    {
        Logger.LogDebug($"[Purchases] OnPurchasesRestoreFinished {result}");
        var restored = PlatformJson.ReadResponse<Restoration>(result) ?? new Restoration(false, null);
        IReadOnlyList<Purchase> purchases = [.. (restored.RestoredPurchases ?? []).Select(static purchase =>
            new Purchase(purchase.Sku, purchase.OrderId ?? "", ReadTime(purchase.ExpirationDate)))];
        Complete(ref _restoration, restored.Success
            ? Result<IReadOnlyList<Purchase>>.Success(purchases)
            : Result<IReadOnlyList<Purchase>>.Error(new PurchaseError(PurchaseErrorType.PurchaseRestoreFailed, "Failed to restore purchases")));
        foreach (var purchase in purchases)
            Finish(purchase, isRestored: true);
    }

    public void onPurchaseSuccess(string text)
    {
        var purchase = ReadPurchase(text);
        if (_purchase?.Sku != purchase.Sku)
        {
            PendingPurchaseSucceeded.Raise(purchase);
            return;
        }
        var finished = new TaskCompletionSource();
        _finishing = finished.Task;
        try
        {
            CompletePurchase(Result<Purchase>.Success(purchase));
            Finish(purchase);
        }
        finally
        {
            // Must happen even after an exception because the next purchase waits for this.
            finished.SetResult();
        }
    }

    public void OnPaymentOk(string text) => PaymentOk.Raise(ReadPurchase(text));

    public void onPurchaseError(string text)
    {
        Logger.LogDebug($"[Purchases] onPurchaseFinished {text}");
        var parts = text.Split(';');
        CompletePurchase(Result<Purchase>.Error(new PurchaseError(
            parts[0].ToUpperInvariant() switch
            {
                "RECEIPT_FAILED_TO_VALIDATE" => PurchaseErrorType.ReceiptValidationFailed,
                "RECEIPT_INVALID" => PurchaseErrorType.InvalidReceipt,
                "USER_CANCELED" => PurchaseErrorType.UserCanceled,
                "PURCHASE_PENDING" => PurchaseErrorType.PurchasePending,
                _ => PurchaseErrorType.PaymentFailed,
            },
            parts.ElementAtOrDefault(1))));
    }

    /// <summary>
    /// This component can no longer receive the app store's responses, so all waiting calls except <see cref="Initialize"/> end
    /// with an error. Purchases that were already paid for are reported at the next start.
    /// </summary>
    protected override void OnDestroyed()
    {
        const string Reason = "Purchases have been shut down.";
        CompletePurchase(Result<Purchase>.Error(new PurchaseError(PurchaseErrorType.PurchasePending, Reason)));
        Complete(ref _restoration, Result<IReadOnlyList<Purchase>>.Error(new PurchaseError(PurchaseErrorType.PurchaseRestoreFailed, Reason)));
        Complete(ref _update, Result<string>.Error(new PurchaseError(PurchaseErrorType.ProductsRetrievalFailed, Reason)));
    }

    private static Purchase ReadPurchase(string text)
    {
        var parts = text.Split(';');
        return new Purchase(
            parts[0],
            parts.ElementAtOrDefault(1) ?? "",
            ReadTime(long.TryParse(parts.ElementAtOrDefault(2), CultureInfo.InvariantCulture, out var time) ? time : 0));
    }

    private static DateTimeOffset? ReadTime(long milliseconds) =>
        milliseconds > 0 && milliseconds <= DateTimeOffset.MaxValue.ToUnixTimeMilliseconds() ? DateTimeOffset.FromUnixTimeMilliseconds(milliseconds) : null;

    /// <summary>Completes a call. Clears the field first because the caller may call the app store again immediately.</summary>
    private static void Complete<T>(ref TaskCompletionSource<T>? waiting, T result)
    {
        var completion = waiting;
        waiting = null;
        completion?.SetResult(result);
    }

    private void CompletePurchase(Result<Purchase> result)
    {
        var ended = _purchase;
        _purchase = null;
        ended?.End.SetResult(result);
    }

    private void Call(string method, params object?[] arguments) => Host.Phone.Call(Wrapper, method, arguments);

    private sealed record Restoration(bool Success, IReadOnlyList<RestoredPurchase>? RestoredPurchases);

    private sealed record RestoredPurchase(string Sku, string? OrderId, long ExpirationDate);
}
