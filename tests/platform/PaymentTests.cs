/*
 * Runs random game sessions against a fake store server and checks two things: the player is asked
 * for money only when gems and unclaimed payments are too few, and a last purchase works once
 * failures stop. Simulate picks the steps, StartGame builds a platform together with the server's
 * handlers, and RespondUnreliably makes requests fail. The server's state is kept in _gems, _coins
 * and _payments, so it outlives a restart of the game. Callbacks note a violation as a log line
 * that begins with FAULT, and Simulate searches for it afterwards.
 */
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Economy;
using Orvalis.Platform.Purchases;
using Qel.Modules.Device;
using PurchaseParams = Orvalis.Platform.Economy.PurchaseParams;

namespace Orvalis.Platform.Tests;

/// <summary>Simulates random players whose payments are delayed, on a store server that often fails.</summary>
public sealed class PaymentTests : IDisposable, IContentGiver, IConversionConfirmationHook, ICallIapToAcquireCurrencyHook
{
    private const int GemsPerPack = 100;
    /// <summary>
    /// Wood costs 100 times this in coins, so 900, because one gem converts to 100 coins. The
    /// factor 100 is repeated in the wallet configuration and in the convert and buy handlers, and
    /// these must agree.
    /// </summary>
    private const int PriceInGems = 9;

    private readonly string _folder = Directory.CreateTempSubdirectory("payment-").FullName;
    private readonly List<Payment> _payments = [];
    private readonly List<string> _log = [];
    /// <summary>
    /// Stays the same within one run, so that files saved by the game are still there after a
    /// restart.
    /// </summary>
    private string _playerFolder = "";
    private Random _random = new(0);
    private TestWorld _world = null!;
    /// <summary>
    /// The server's balance, not the client's. It starts between 0 and 11, so some players can
    /// afford wood at 9 gems right away and others must pay first.
    /// </summary>
    private long _gems;
    private long _coins;
    private double _failureRate;
    private bool _addsToWallet;
    private bool _isReliable;

    public void Dispose()
    {
        // The world works in a subfolder of _folder, so it is disposed before the folder is
        // deleted. It is null if no game was started.
        _world?.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void Store_failures_never_make_players_pay_twice_or_block_purchases()
    {
        var runs = int.Parse(Environment.GetEnvironmentVariable("TALORAN_LIVES") ?? "20", System.Globalization.CultureInfo.InvariantCulture);
        var faults = new List<string>();
        for (var seed = 0; seed < runs; seed++)
        {
            // The log is copied into the message at once, because the next run clears it.
            if (Simulate(seed) is { } fault)
                faults.Add($"{seed}: {fault}\n  {string.Join("\n  ", _log)}");
        }
        Assert.True(faults.Count == 0, $"{faults.Count} of {runs}\n{string.Join('\n', faults.Take(3))}");
    }

    private string? Simulate(int seed)
    {
        // The random choices in this class all come from this generator, so an additional draw
        // changes everything that follows in a run with the same seed.
        _random = new Random(seed);
        _playerFolder = Directory.CreateDirectory(Path.Combine(_folder, $"{seed}")).FullName;
        _payments.Clear();
        _log.Clear();
        (_gems, _coins, _failureRate, _addsToWallet, _isReliable) = (_random.Next(12), 0, 0, _random.Next(2) == 0, false);
        _log.Add($"{_gems} gems, {(_addsToWallet ? "adds" : "does not add")} to the wallet");
        var store = StartGame();
        var purchases = new List<Task<Result<Content>>>();
        for (var step = 0; step < 12; step++)
        {
            // The rate is 0, 0.25 or 0.5, and it also applies to requests that earlier steps have
            // left running.
            _failureRate = _random.Next(3) * 0.25;
            switch (_random.Next(8))
            {
                case 0:
                    Log("restart");
                    // StartGame waits until the store and the wallet are ready, so the server must
                    // not fail during a restart.
                    _failureRate = 0;
                    store = StartGame();
                    // These purchases belong to the disposed world and might never complete, which
                    // would block the wait at the end of the run.
                    purchases.Clear();
                    break;
                case 1:
                    Log("the store's server learns about all payments");
                    _payments.ForEach(static payment => payment.IsKnown = true);
                    break;
                case 2:
                    Log("claims");
                    // The result is ignored, since a claim shows its effect in _gems and
                    // _payments.
                    _ = _world.Start(store.ClaimPendingOrders);
                    break;
                case 3:
                    Log("buys gems");
                    // Nothing waits for the purchase here, so it can overlap with later steps,
                    // even with a restart.
                    purchases.Add(_world.Start(() => store.Buy(new PurchaseParams("gems"))));
                    break;
                default:
                    Log("buys wood");
                    purchases.Add(_world.Start(() => store.Buy(new PurchaseParams("wood"))));
                    break;
            }
            // Advances time by 0, 0.3, 3 or 60 in total, so the next step comes either in the
            // middle of requests and delays or long after them.
            for (var frames = _random.Next(4) switch { 0 => 0, 1 => 3, 2 => 30, _ => 600 }; frames > 0; frames--)
                _world.Host.Advance(0.1);
        }
        if (_log.Find(static line => line.StartsWith("FAULT", StringComparison.Ordinal)) is { } fault)
            return fault;

        Log("no more failures");
        (_failureRate, _isReliable) = (0, true);
        // Covers the payments made so far, while _isReliable makes the server know later ones
        // immediately.
        _payments.ForEach(static payment => payment.IsKnown = true);
        _world.WaitUntil(() => purchases.TrueForAll(static purchase => purchase.IsCompleted));
        // With a working server, this purchase must succeed whatever state the random steps have
        // left behind.
        var last = _world.Await(() => store.Buy(new PurchaseParams("wood")));
        Log($"{last.Exception}");
        return last.IsSuccessful ? _log.Find(static line => line.StartsWith("FAULT", StringComparison.Ordinal)) : "cannot buy any more";
    }

    /// <summary>
    /// The claim handler has already raised _gems on the server by now. In about half of the runs
    /// the game also adds the content to the wallet itself, and the checks must hold either way.
    /// </summary>
    void IContentGiver.Give(Content content)
    {
        if (_addsToWallet)
            OrvalisPlatform.Shared(_world.Host)!.Find<IWallet>()!.AddFunds(new TransactionParams("store", content.Currencies));
    }

    Task<bool> IConversionConfirmationHook.ConversionConfirmationHook(IReadOnlyList<ConversionPair> currenciesToBeConverted) => Task.FromResult(true);

    async Task<string?> ICallIapToAcquireCurrencyHook.CallIapToAcquireCurrencyHook(IReadOnlyDictionary<string, long> missingCurrencies)
    {
        // Payments count even if the server does not know them yet. With 3 gems and one unclaimed
        // payment the sum is 103, which is at least 9, so asking for money is a fault. With 8 gems
        // and no payment, asking is right.
        var paid = _gems + (GemsPerPack * _payments.Count(static payment => !payment.IsClaimed));
        Log(paid >= PriceInGems ? $"FAULT asked for money with {_gems} gems and {paid - _gems} paid for" : "asked for money");
        await _world.Host.Delay(_random.Next(3) * 500);
        // This is the ID of the product to buy, not of the currency.
        return "gems";
    }

    private void Log(string entry) => _log.Add(entry);

    private IStore StartGame()
    {
        _world?.Dispose();
        _world = new TestWorld(_playerFolder).WithAccounts();
        _world.Host.Service<PlayMoney>().Products = new Dictionary<string, PlayMoneyProduct> { ["gems_1"] = new("Gems", 0.99m) };
        _world.Host.Service<PlayMoney>().Ask = async _ =>
        {
            await _world.Host.Delay(_random.Next(3) * 500);
            var paid = _gems + (GemsPerPack * _payments.Count(static payment => !payment.IsClaimed));
            Log($"pays with {_gems} gems and {paid - _gems} paid for");
            return PlayMoneyAnswer.Paid;
        };
        _world.Respond("/v1/store-content", static _ => new
        {
            storeContent = new
            {
                productSkus = new[] { new { sku = "gems_1", referencePrice = 0.99, fallbackPrice = "$0.99", nonConsumable = false } },
                products = new object[]
                {
                    new { id = "gems", price = new { sku = "gems_1" }, content = new { currencies = new { gem = GemsPerPack } } },
                    new { id = "wood", price = new { currencies = new { coin = 100 * PriceInGems } }, content = new { } },
                },
            },
        });
        RespondUnreliably("/v1/purchase-intentions", static _ => new { });
        // A payment is listed once the server knows it and until it is claimed, so a delayed
        // payment is missing here at first.
        RespondUnreliably("/v1/orders/pending", _ => new
        {
            orders = _payments.Where(static payment => payment is { IsKnown: true, IsClaimed: false }).Select(static payment => new
            {
                id = payment.Id,
                productId = "gems",
                claimed = false,
                content = new { currencies = new { gem = GemsPerPack } },
                iapOrder = new { transactionId = payment.Id, sku = "gems_1" },
            }),
        });
        RespondUnreliably("/v1/orders/iap/claim", body =>
        {
            // An unknown or already claimed payment gets a 409, so repeating a claim after a lost
            // response does not add gems twice.
            if (_payments.Find(payment => payment is { IsKnown: true, IsClaimed: false } && payment.Id == (string?)body["transactionId"]) is not { } paid)
                return TestWorld.ErrorResponse(409);
            paid.IsClaimed = true;
            _gems += GemsPerPack;
            Log("claimed");
            return new { content = new { currencies = new { gem = GemsPerPack } } };
        });
        RespondUnreliably("/v1/wallet", _ => new { walletBalance = Balance });
        _world.Respond("/v1/wallet/init", _ => new { walletConfigJson = "{\"conversionRates\": [{\"from\": \"gem\", \"to\": \"coin\", \"ratio\": 100}]}", walletBalance = Balance });
        RespondUnreliably("/v1/wallet/convert", body =>
        {
            var amount = (long)body["destinationCurrencyAmount"]!;
            // For 900 coins this needs 9 gems. The division drops any remainder.
            if (_gems < amount / 100)
                return TestWorld.ErrorResponse(409);
            (_gems, _coins) = (_gems - (amount / 100), _coins + amount);
            return new { walletBalance = Balance };
        });
        RespondUnreliably("/v1/products/buy", _ =>
        {
            if (_coins < 100 * PriceInGems)
                return TestWorld.ErrorResponse(409);
            // The coins are gone even if RespondUnreliably then replaces the response with a
            // timeout.
            _coins -= 100 * PriceInGems;
            return new { content = new { } };
        });
        var isOpen = false;
        var platform = _world.Build(builder => builder
            .WithAnalytics("taloran", new AnalyticsOptions { CustomAnalytics = new TestAnalytics() })
            .WithWallet(new WalletOptions { ConversionSource = "gem" })
            .WithStore(new StoreOptions
            {
                ContentGiver = this,
                ConversionConfirmationHook = this,
                CallIapToAcquireCurrencyHook = this,
                StoreInitialized = (_, _) => isOpen = true,
            }));
        platform.Find<PurchasesService>()!.PaymentSucceeded += RecordPayment;
        platform.Find<PurchasesService>()!.PendingPurchaseSucceeded += RecordPayment;
        _world.WaitUntil(() => isOpen && platform.Wallet!.IsInitialized);
        return platform.Store!;

        void RecordPayment(Purchase purchase)
        {
            // Both events can report the same order, also after a restart, so an order is recorded
            // once. About half of the payments are unknown to the server at first.
            if (!_payments.Exists(payment => payment.Id == purchase.OrderId))
                _payments.Add(new Payment(purchase.OrderId) { IsKnown = _random.Next(2) == 0 || _isReliable });
        }
    }

    private object Balance => new { currencies = new { gem = new { type = "gem", amount = _gems }, coin = new { type = "coin", amount = _coins } } };

    /// <summary>Responds to requests for a path, but sometimes fails before or after a request has taken effect.</summary>
    private void RespondUnreliably(string path, Func<JObject, object> handler) => _world.Respond(path, body =>
    {
        // One draw decides both kinds of failure. At a rate of 0.5, a value below 0.25 fails
        // before the handler runs, and one from 0.25 up to 0.5 loses the response after the
        // handler has changed the state.
        var chance = _random.NextDouble();
        if (chance < _failureRate / 2)
            return TestWorld.ErrorResponse(503);
        var response = handler(body);
        return chance < _failureRate ? TestWorld.TimeoutResponse : response;
    });

    private sealed class Payment(string id)
    {
        public string Id => id;

        /// <summary>
        /// Never goes back to false. The claim handler requires it, so a claimed payment is also a
        /// known one.
        /// </summary>
        public bool IsKnown { get; set; }

        public bool IsClaimed { get; set; }
    }
}
