/*
 * Checks how purchases react to the app store, which is replaced in two ways. Most tests register
 * a fake Billing object that records the platform's calls, and they play the store's answers
 * themselves through SendFromStore. Such a test calls Start first, which builds the platform and
 * reports the products as loaded. The others use play money in a world of their own, where
 * payments are answered automatically. State that the tests share, such as recorded calls and
 * initialization errors, is new for each test case.
 */
using Orvalis.Platform.Purchases;
using Qel.Modules.Device;

namespace Orvalis.Platform.Tests;

/// <summary>Tests purchases with simulated messages from the app store.</summary>
public sealed class PurchasesTests : IDisposable
{
    private const string Wrapper = "com.orvalisgroup.platform.services.purchases.BillingWrapper";

    private static readonly ProductConfiguration[] Products =
    [
        new("gems_1", ProductType.ConsumableInAppPurchase),
        new("castle", ProductType.NonConsumableInAppPurchase),
        new("pass", ProductType.Subscription),
        new("court", ProductType.Subscription),
    ];

    private readonly TestWorld _world = new TestWorld().WithAccounts();
    private readonly Billing _billing = new();
    private readonly TestAnalytics _events = new();
    /// <summary>
    /// Gets one entry per reported initialization, and null stands for success.
    /// </summary>
    private readonly List<PurchaseError?> _initializationErrors = [];

    /// <summary>
    /// The fake must be registered before a test builds the platform, which then finds it under
    /// this name.
    /// </summary>
    public PurchasesTests() => _world.Host.Phone.Register(Wrapper, _billing);

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Purchase_metadata_is_not_carried_over_to_the_next_purchase()
    {
        var purchases = Start();
        async Task<string> BuyTwo()
        {
            var gems = await purchases.Buy(new PurchaseParams("gems_1", "shop")
            {
                CustomMetadata = new Dictionary<string, string> { ["level"] = "7", ["empty"] = "" },
            });
            var pass = await purchases.BuyAndReplace(new PurchaseParams("pass"), "old_pass");
            return $"{gems.Value.OrderId} {pass.Value.ExpirationDate:yyyy}";
        }

        var buying = _world.Start(BuyTwo);
        // The gems are still being bought, and a second purchase in the meantime is canceled
        // instead of queued.
        Assert.True(_world.Start(() => purchases.Buy(new PurchaseParams("castle"))).IsCanceled);
        // The parts are the SKU, the order ID and the expiration in Unix milliseconds, with 0 for
        // none.
        SendFromStore("onPurchaseSuccess", "gems_1;o1;0");
        // BuyTwo has started its second purchase by now, because SendFromStore lets a frame pass.
        // The time 1800000000000 is in January 2027.
        SendFromStore("onPurchaseSuccess", "pass;o2;1800000000000");

        Assert.Equal("o1 2027", _world.Await(() => buying));
        // The payload is set before each purchase and reset after it, so "level" is gone before
        // the pass is bought. The pass has no location, hence the two spaces. Finishing the gems
        // is filtered out, so its place in the order does not matter.
        Assert.Equal(
            [
                "setCustomPayload game=taloran,level=7", "buyProduct gems_1 shop", "setCustomPayload game=taloran",
                "setCustomPayload game=taloran", "buySubscription pass  old_pass", "setCustomPayload game=taloran", "finishTransaction pass False",
            ],
            _billing.Calls.Where(static call => !call.StartsWith("finishTransaction gems", StringComparison.Ordinal)).TakeLast(7));
    }

    /// <summary>
    /// A message is a code and a reason, separated by a semicolon. The lowercase code shows that
    /// case is ignored, and an unknown code without a reason becomes PaymentFailed with an empty
    /// reason.
    /// </summary>
    [Theory]
    [InlineData("USER_CANCELED;no", PurchaseErrorType.UserCanceled, "no")]
    [InlineData("purchase_pending;later", PurchaseErrorType.PurchasePending, "later")]
    [InlineData("RECEIPT_INVALID;", PurchaseErrorType.InvalidReceipt, "")]
    [InlineData("nonsense", PurchaseErrorType.PaymentFailed, "")]
    public void Failed_purchase_reports_an_error_type_and_a_reason(string message, PurchaseErrorType type, string reason)
    {
        var purchases = Start();
        var buying = _world.Start(() => purchases.Buy(new PurchaseParams("gems_1")));
        SendFromStore("onPurchaseError", message);

        var error = Assert.IsType<PurchaseError>(_world.Await(() => buying).Exception);
        Assert.Equal((type, reason), (error.Error, error.Reason));
        // No message from the store is needed here, since a SKU that is not configured fails by
        // itself.
        Assert.Equal("The SKU 'x' was not initialized.", _world.Await(() => purchases.Buy(new PurchaseParams("x"))).Exception!.Message);
        Assert.Equal("The SKU 'Null SKU' was not initialized.", _world.Await(() => purchases.Buy(new PurchaseParams(null!))).Exception!.Message);
    }

    [Fact]
    public void Pending_purchase_is_only_finished_after_a_listener_has_handled_it()
    {
        var purchases = Start();
        var received = new List<string>();
        // No purchase is in progress and nobody listens yet, so these three are kept as pending.
        SendFromStore("onPurchaseSuccess", "pass;o0;0");
        SendFromStore("onPurchaseSuccess", "gems_1;o1;0");
        SendFromStore("onPurchaseSuccess", "castle;o2;0");
        // Buy returns the pending pass, so listeners do not receive it.
        var buying = _world.Start(() => purchases.Buy(new PurchaseParams("pass")));
        SendFromStore("onPurchaseSuccess", "pass;o0;0");
        Assert.Equal("o0", _world.Await(() => buying).Value.OrderId);
        // The first listener gets the kept purchases when it is added. It throws for the gems, o1,
        // and handles the castle, o2, which is then finished.
        purchases.PendingPurchaseSucceeded += purchase =>
            received.Add(purchase.Sku == "gems_1" ? throw new IOException("The chest is full.") : $"first {purchase.OrderId}");
        // Receives neither o1 nor o2 on being added: o2 is finished, and o1 is not offered again
        // in this session.
        purchases.PendingPurchaseSucceeded += purchase => received.Add($"second {purchase.OrderId}");
        // The purchase of the gems is not finished, so the app store will report it again at the next start.
        Assert.DoesNotContain("finishTransaction gems_1 False", _billing.Calls);
        // The first listener throws again, but the second handles o3, and one successful listener
        // is enough to finish the purchase.
        SendFromStore("onPurchaseSuccess", "gems_1;o3;0");

        Assert.Equal(["first o2", "second o3"], received);
        Assert.Equal(["finishTransaction castle False", "finishTransaction gems_1 False"], _billing.Calls.TakeLast(2));
    }

    [Fact]
    public void Prices_from_the_last_session_are_used_before_the_store_responds()
    {
        var purchases = Start();
        Product[] products = [new("gems_1", "Gems", "$0.99", 0.99f, "USD", ProductType.ConsumableInAppPurchase)];
        // Billing's list also has the entry "nonsense", which must be skipped without losing the
        // valid one.
        Assert.Equal(products, purchases.GetProductsList());
        var update = _world.Start(purchases.RequestProducts);
        // The text lists the unavailable SKUs, separated by a vertical bar.
        SendFromStore("onProductsUpdateFinished", "castle|pass");
        Assert.Equal(["castle", "pass"], _world.Await(() => update).Value.UnavailableProducts);
        // Ends the first session but keeps the world, so the next platform finds what this one has
        // saved.
        _world.Run(OrvalisPlatform.Shared(_world.Host)!.Dispose);
        _world.Host.Advance(0.1);

        // Uses Build instead of Start, because the store must not have answered yet when the
        // prices are read.
        purchases = Build();
        Assert.Equal(products, purchases.GetProductsList());
        Assert.Equal(PurchaseErrorType.NotInitialized, ((PurchaseError)_world.Await(purchases.RestorePurchases).Exception!).Error);
        Assert.Equal($"{_world.Clock.GetUtcNow().ToUnixTimeMilliseconds()}", _events.Events["purchases:FlowStart_NotInitialized"]!["initStartTime"]);
        // First there is no network connection, and then no store at all.
        SendFromStore("onProductsUpdateFailed", "offline");
        // The single entry is still the null from Start, so being offline does not count as a
        // failed initialization. The disabled store then adds the second entry.
        Assert.Single(_initializationErrors);
        SendFromStore("onPurchasesDisabled", "forbidden");
        Assert.Equal("FailedToInitialize: forbidden", _initializationErrors[1]!.ToString());
    }

    [Fact]
    public void Restoring_purchases_finishes_each_of_them_or_returns_an_error()
    {
        var purchases = Start();
        var failing = _world.Start(purchases.RestorePurchases);
        // A null entry makes the whole restore fail, although the store reports success. The next
        // restore must work all the same.
        SendFromStore("onPurchasesRestoreFinished", "{\"Success\": true, \"RestoredPurchases\": [null]}");
        Assert.Equal(PurchaseErrorType.PurchaseRestoreFailed, ((PurchaseError)_world.Await(() => failing).Exception!).Error);
        var restoring = _world.Start(purchases.RestorePurchases);
        SendFromStore("onPurchasesRestoreFinished", "{\"Success\": true, \"RestoredPurchases\": [{\"Sku\": \"castle\", \"OrderId\": \"o1\", \"ExpirationDate\": 0}, {\"Sku\": \"pass\"}]}");

        // An expiration of 0 means none, and a missing order ID becomes an empty string.
        Assert.Equal([new Purchase("castle", "o1"), new Purchase("pass", "")], _world.Await(() => restoring).Value);
        Assert.Equal(["finishTransaction castle True", "finishTransaction pass True"], _billing.Calls.TakeLast(2));
    }

    [Fact]
    public void Consecutive_purchases_have_separate_orders_and_payments()
    {
        using var world = new TestWorld().WithAccounts();
        var (purchases, paid) = (StartForPlayMoney(world), 0);
        purchases.PaymentSucceeded += _ => paid++;
        // Each purchase waits for the one before, since overlapping purchases would be canceled.
        async Task<string[]> BuyThree()
        {
            var orders = new string[3];
            for (var i = 0; i < orders.Length; i++)
                orders[i] = (await purchases.Buy(new PurchaseParams("gems_1"))).Value.OrderId;
            return orders;
        }

        // The same consumable is bought three times, so a reused order ID would lower this count.
        Assert.Equal(3, world.Await(BuyThree).Distinct().Count());
        Assert.Equal(3, paid);
    }

    [Fact]
    public void Purchase_succeeds_even_if_the_app_store_cannot_finish_it()
    {
        var purchases = Start();
        // From here on, finishing throws. Two purchases of the same SKU show that a failed finish
        // neither spoils its own purchase nor blocks the next.
        _billing.FinishError = new IOException("The store does not respond.");
        foreach (var order in new[] { "o1", "o2" })
        {
            var buying = _world.Start(() => purchases.Buy(new PurchaseParams("gems_1")));
            SendFromStore("onPurchaseSuccess", $"gems_1;{order};0");
            Assert.Equal(order, _world.Await(() => buying).Value.OrderId);
        }
    }

    [Fact]
    public void Purchase_in_progress_is_reported_as_pending_when_the_platform_is_disposed()
    {
        var purchases = Start();
        var buying = _world.Start(() => purchases.Buy(new PurchaseParams("gems_1")));

        _world.Run(OrvalisPlatform.Shared(_world.Host)!.Dispose);

        // The store has not answered, so the outcome is open, and the error says pending rather
        // than failed.
        Assert.Equal(PurchaseErrorType.PurchasePending, ((PurchaseError)_world.Await(() => buying).Exception!).Error);
        Assert.False(_world.Await(() => purchases.Buy(new PurchaseParams("gems_1"))).IsSuccessful);
        // The purchase after disposal must fail before it reaches the store, which leaves one
        // recorded call.
        Assert.Single(_billing.Calls, static call => call.StartsWith("buyProduct", StringComparison.Ordinal));
    }

    [Fact]
    public void Play_money_subscription_is_charged_once_until_it_expires_or_is_replaced()
    {
        using var world = new TestWorld().WithAccounts();
        var paid = 0;
        var purchases = StartForPlayMoney(world);
        purchases.PaymentSucceeded += _ => paid++;
        DateTimeOffset? Buy() => world.Await(() => purchases.Buy(new PurchaseParams("pass"))).Value.ExpirationDate;

        // Pass lasts 30 days in play money. Expirations are compared in whole seconds, which
        // ignores smaller differences.
        var end = world.Clock.GetUtcNow().AddDays(30).ToUnixTimeSeconds();
        Assert.Equal(end, Buy()?.ToUnixTimeSeconds());
        // The pass is still active, so this returns the same expiration and does not charge again:
        // paid stays 1.
        Assert.Equal(end, Buy()?.ToUnixTimeSeconds());
        Assert.Equal(end, Assert.Single(world.Await(purchases.RestorePurchases).Value).ExpirationDate?.ToUnixTimeSeconds());
        Assert.Equal(1, paid);

        // Half a day past the 30 days, so the pass is no longer restored and buying it charges a
        // second time.
        world.Clock.Advance(TimeSpan.FromDays(30.5));
        Assert.Empty(world.Await(purchases.RestorePurchases).Value);
        Assert.True(Buy()?.ToUnixTimeSeconds() > end);
        Assert.Equal(2, paid);

        Assert.True(world.Await(() => purchases.BuyAndReplace(new PurchaseParams("court"), "pass")).IsSuccessful);
        // The new pass has not expired, so it is missing here because court has replaced it.
        Assert.Equal("court", Assert.Single(world.Await(purchases.RestorePurchases).Value).Sku);
    }

    private static IPurchases StartForPlayMoney(TestWorld world)
    {
        world.Host.Service<PlayMoney>().Products = new Dictionary<string, PlayMoneyProduct>
        {
            ["gems_1"] = new("Gems", 0.99m),
            ["pass"] = new("Pass", 4.99m, Days: 30),
            ["court"] = new("Court", 9.99m, Days: 30),
        };
        // Confirms each payment at once, so tests with play money need no messages from the store.
        world.Host.Service<PlayMoney>().Ask = _ => Task.FromResult(PlayMoneyAnswer.Paid);
        return world.Build(builder => builder
            .WithAnalytics("taloran", new AnalyticsOptions { CustomAnalytics = new TestAnalytics() })
            .WithPurchases(new PurchasesOptions(Products))).Purchases!;
    }

    private IPurchases Build() => _world.Build(builder => builder
        .WithAnalytics("taloran", new AnalyticsOptions { CustomAnalytics = _events })
        .WithPurchases(new PurchasesOptions(Products, _initializationErrors.Add)
        {
            CustomMetadata = new Dictionary<string, string> { ["game"] = "taloran" },
        })).Purchases!;

    /// <summary>
    /// Expects exactly one initialization result, so a test can call this once and has to use Build
    /// for a second session.
    /// </summary>
    private IPurchases Start()
    {
        var purchases = Build();
        // An empty text means that no product is unavailable, which completes the initialization.
        SendFromStore("onProductsUpdateFinished", "");
        Assert.Null(Assert.Single(_initializationErrors));
        return purchases;
    }

    private void SendFromStore(string method, string text)
    {
        _world.Host.Phone.Send("QelBillingManagerBinding", method, text);
        // One frame lets the platform handle the message, so a test can check the effects or send
        // the next message right away.
        _world.Host.Advance(0.1);
    }

    /// <summary>
    /// Called by the platform through the simulated phone and not by the tests, so names and
    /// parameters must match what the platform calls.
    /// </summary>
    private sealed class Billing
    {
        /// <summary>
        /// Keeps the order of the calls. Tests mostly compare the last ones, so calls made during
        /// the start do not matter.
        /// </summary>
        public List<string> Calls { get; } = [];

        /// <summary>The exception to throw when a purchase is finished.</summary>
        public Exception? FinishError { get; set; }

        public void Init(string[] products, string[] consumables, string[] services, bool unused, string deviceId) =>
            Calls.Add($"init {products.Length} {consumables.Length}");

        public void SetCustomPlayerId(string id)
        {
        }

        public void SetCustomPayload(Dictionary<string, string> payload) =>
            Calls.Add($"setCustomPayload {string.Join(",", payload.Select(static entry => $"{entry.Key}={entry.Value}"))}");

        public void BuyProduct(string sku, string location) => Calls.Add($"buyProduct {sku} {location}");

        public void BuySubscription(string sku, string location, string? replaced) => Calls.Add($"buySubscription {sku} {location} {replaced}");

        /// <summary>
        /// Does nothing, because the test itself sends the answer with onPurchasesRestoreFinished.
        /// RequestProducts works the same way.
        /// </summary>
        public void RestorePurchases()
        {
        }

        public void RequestProducts()
        {
        }

        /// <summary>
        /// An entry consists of name, SKU, displayed price, currency and numeric price, and a
        /// vertical bar separates entries.
        /// </summary>
        public string GetProductsList() => "Gems;gems_1;$0.99;USD;0.99|nonsense";

        /// <summary>
        /// With FinishError set, the exception is thrown before Add runs, so the failed call is not
        /// recorded.
        /// </summary>
        public void FinishTransaction(string sku, bool isRestored) =>
            Calls.Add(FinishError == null ? $"finishTransaction {sku} {isRestored}" : throw FinishError);
    }
}
