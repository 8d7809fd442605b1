using Catalog.Modules.Wallet;
using Newtonsoft.Json;
using Orvalis.Platform.Economy;

namespace Orvalis.Platform.Tests;

public sealed class WalletTests : IDisposable, Utilities.IObserver<Wallet>
{
    private readonly TestWorld _world = new TestWorld(overNetwork: true).WithAccounts();
    private readonly TestAnalytics _events = new();
    private readonly List<string> _initializations = [];
    private readonly List<(long Gems, long Coins)> _balances = [];
    private readonly Dictionary<string, long> _serverBalance = new() { ["gem"] = 10, ["coin"] = 0 };
    private bool _allowsCheats;

    public WalletTests() => _world
        .Respond("/v1/wallet/init", _ => new
        {
            walletConfigJson = JsonConvert.SerializeObject(new
            {
                conversionRates = new object[] { "what?", new { from = "gem", to = "coin", ratio = 100 } },
            }),
            walletBalance = Balance
        })
        .Respond("/v1/wallet", _ => new { walletBalance = Balance })
        .Respond("/v1/wallet/deduct", body => ChangeBalance("gem", -(long)body["currencies"]!["gem"]!))
        .Respond("/v1/wallet/convert", body =>
        {
            ChangeBalance((string)body["sourceCurrencyType"]!, -((long)body["destinationCurrencyAmount"]! + 99) / 100);
            return ChangeBalance((string)body["destinationCurrencyType"]!, (long)body["destinationCurrencyAmount"]!);
        });

    private object Balance =>
        new
        {
            currencies = _serverBalance.ToDictionary(static entry => entry.Key, static entry => new
            {
                type = entry.Key,
                amount = entry.Value,
                metadata = new { lost = (object?)null, look = new { propertyMap = new { icon = entry.Key, frame = (string?)null } } },
            })
        };

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Wallet_syncs_with_the_server_and_refuses_to_overspend()
    {
        var wallet = Start();
        var known = _world.Await(() => wallet.GetWalletBalance()).Value;

        // The player earns gems on another device.
        _serverBalance["gem"] += 20;
        var spending = _world.Start(() => wallet.DeductFunds(Gems(4)));
        Assert.Equal(6, known.Currencies["gem"].Amount);
        var response = _world.Await(() => spending).Value;
        _world.Run(() => wallet.AddFunds(Gems(1)));

        Assert.Equal(new Dictionary<string, string> { ["icon"] = "gem" }, Assert.Single(response.Currencies["gem"].Metadata).Value.PropertyMap);
        Assert.Equal((26, 27), (response.Currencies["gem"].Amount, _world.Await(() => wallet.GetWalletBalance()).Value.Currencies["gem"].Amount));
        Assert.Equal(
            "{ \"spendTransaction\": { \"currencyType\": \"gem\", \"amount\": \"4\", \"balance\": \"26\", \"kind\": \"shop\" } }",
            Assert.IsType<SpendCurrency>(Assert.Single(_events.Messages)).ToString());
        var refused = Assert.IsType<WalletError>(_world.Await(() => wallet.DeductFunds(Gems(28))).Exception);
        Assert.Equal("InsufficientFunds: failed deducting funds for currency (gem, 28): insufficient funds (cache)", refused.ToString());
        Assert.Equal(WalletErrorType.InvalidCurrencyAmount, ((WalletError)_world.Await(() => wallet.DeductFunds(Gems(-1))).Exception!).Error);
        Assert.Equal(WalletErrorType.InvalidCurrencyAmount, ((WalletError)wallet.AddFunds(Gems(long.MaxValue)).Exception!).Error);
        var tries = 0;
        _world.Respond("/v1/wallet/deduct", _ => TestWorld.ErrorResponse(500 + tries++));
        Assert.Equal(WalletErrorType.NetworkResponseError, ((WalletError)_world.Await(() => wallet.DeductFunds(Gems(2))).Exception!).Error);
        Assert.Equal(25, _world.Await(() => wallet.GetWalletBalance()).Value.Currencies["gem"].Amount);
        // The transaction is not sent again, because the service may already have recorded it.
        Assert.Equal(1, tries);
    }

    [Fact]
    public void Wallet_is_reloaded_when_the_player_changes_accounts()
    {
        var wallet = (Wallet)Start();
        var late = _world.Start(() => wallet.GetWalletBalance(useCacheIfAvailable: false));
        var queued = _world.Start(() => wallet.DeductFunds(Gems(1)));

        _serverBalance["gem"] = 500;
        _world.Run(() => OrvalisPlatform.Shared(_world.Host)!.Identification.UpdatePlayer(new Account.PlayerAccount { Id = "other" }));

        Assert.Equal((0, false), (wallet.GetAmount("gem"), wallet.IsInitialized));
        Assert.False(_world.Await(() => late).IsSuccessful || _world.Await(() => queued).IsSuccessful);
        _world.WaitUntil(() => wallet.IsInitialized);
        Assert.Equal((500, 2), (wallet.GetAmount("gem"), _initializations.Count));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Queued_wallet_transactions_fail_if_the_account_changes_or_the_game_ends(bool isClosed)
    {
        var (wallet, purchase) = ((Wallet)Start(), new TaskCompletionSource());
        var platform = OrvalisPlatform.Shared(_world.Host)!;
        wallet.TrackPurchase(purchase.Task);
        var (first, second) = (_world.Start(() => wallet.DeductFunds(Gems(1))), _world.Start(() => wallet.DeductFunds(Gems(1))));

        _world.Run(() =>
        {
            if (isClosed)
                platform.Dispose();
            else
                platform.Identification.UpdatePlayer(new Account.PlayerAccount { Id = "other" });
        });
        purchase.SetResult();

        Assert.False(_world.Await(() => first).IsSuccessful || _world.Await(() => second).IsSuccessful);
        Assert.Equal(10, _serverBalance["gem"]);
    }

    [Fact]
    public void Late_balance_response_does_not_let_players_spend_gems_twice()
    {
        var wallet = (Wallet)Start();
        var (charger, purchase) = (new WalletStoreAdapter(wallet), new TaskCompletionSource());
        var asking = _world.Start(() => wallet.GetWalletBalance(useCacheIfAvailable: false));

        Assert.True(charger.SpendCurrencies(Gems(6).Currencies, "shop"));
        wallet.TrackPurchase(purchase.Task);
        _world.WaitUntil(() => _world.Host.Web.Pending == 0);
        _world.Host.Advance(0.1);

        Assert.False(charger.SpendCurrencies(Gems(6).Currencies, "shop"));
        var second = _world.Start(() => wallet.DeductFunds(Gems(4)));
        _serverBalance["gem"] = 4;
        purchase.SetResult();
        Assert.Equal(4, _world.Await(() => asking).Value.Currencies["gem"].Amount);
        Assert.Equal(0, _world.Await(() => second).Value.Currencies["gem"].Amount);
    }

    [Fact]
    public void Balance_is_requested_again_if_it_is_older_than_the_last_purchase()
    {
        var (wallet, purchase) = ((Wallet)Start(), new TaskCompletionSource());
        _world.Respond("/v1/wallet", static _ => TestWorld.ErrorResponse(404));
        var converting = _world.Start(() => wallet.ConvertFunds("gem", "coin", 100, "shop"));
        wallet.TrackPurchase(purchase.Task);
        _world.WaitUntil(() => _world.Host.Web.Pending == 0);
        _serverBalance["gem"] = 109;
        purchase.SetResult();
        Assert.True(_world.Await(() => converting).IsSuccessful);

        _world.Respond("/v1/wallet", _ => new { walletBalance = Balance });
        Assert.Null(_world.Await(wallet.EnsureUpToDate));

        Assert.Equal(109, wallet.GetAmount("gem"));
    }

    [Fact]
    public void Local_wallet_transactions_do_not_wait_for_the_server()
    {
        var (wallet, service) = (Start(), new TaskCompletionSource());
        _world.ResponseGate = service.Task;
        var spending = _world.Start(() => wallet.DeductFunds(Gems(1)));

        var (spent, changed) = (
            _world.Start(() => wallet.DeductFunds(Gems(2), WalletUpdatePolicy.CacheOnly)),
            _world.Start(() => wallet.ConvertFunds("gem", "coin", 100, "shop", WalletUpdatePolicy.CacheOnly)));

        Assert.True(spent.IsCompleted && changed.IsCompleted && !spending.IsCompleted);
        Assert.Equal((6, 100), (((Wallet)wallet).GetAmount("gem"), ((Wallet)wallet).GetAmount("coin")));
        service.SetResult();
        Assert.Equal(9, _world.Await(() => spending).Value.Currencies["gem"].Amount);
    }

    [Fact]
    public void Currency_conversion_charges_the_set_rate_or_returns_an_error()
    {
        var wallet = Start();

        Assert.Equal("Currency { Type: coin, Amount: 5 }", $"{new Currency("coin", 5)}");
        Assert.Equal(5, wallet.GetConversionCosts("coin", 500).Value["gem"]);
        Assert.Equal(500, _world.Await(() => wallet.ConvertFunds("gem", "coin", 500, "shop")).Value.Currencies["coin"].Amount);
        Assert.Equal(1, _world.Await(() => wallet.ConvertFunds("coin", "gem", 1, "shop", WalletUpdatePolicy.CacheOnly)).Value.Currencies["gem"].Amount - 5);

        var change = Assert.IsType<ConvertCurrency>(Assert.Single(_events.Messages));
        Assert.Equal(
            (5, 10, 500, 0),
            (change.SpendTransaction.Amount, change.SpendTransaction.Balance, change.EarnTransaction.Amount, change.EarnTransaction.Balance));
        foreach (var (source, destination, amount, expected) in new[]
        {
            ("gem", "gem", 1, WalletErrorType.UnknownConversionRate),
            ("gem", "wood", 1, WalletErrorType.UnknownCurrencyType),
            ("gem", "coin", 601, WalletErrorType.InsufficientFunds),
            ("gem", "coin", -1, WalletErrorType.InvalidCurrencyAmount),
        })
            Assert.Equal(expected, ((WalletError)_world.Await(() => wallet.ConvertFunds(source, destination, amount, "")).Exception!).Error);
    }

    [Fact]
    public void Currency_conversions_for_one_purchase_are_sent_one_after_another()
    {
        var wallet = (Wallet)Start();
        var change = new ConversionPair(new Currency("gem", 1), new Currency("coin", 100));

        var changing = _world.Start(() => new WalletStoreAdapter(wallet).ConvertCurrencies([change, change]));

        // If both conversions were sent at once, an older balance could arrive after a newer one.
        Assert.Equal(1, _world.Host.Web.Pending);
        Assert.True(_world.Await(() => changing));
        Assert.Equal((8, 200), (wallet.GetAmount("gem"), wallet.GetAmount("coin")));
    }

    [Fact]
    public void Currency_cheats_are_only_available_if_enabled()
    {
        _world.Respond("/v1/wallet/add", body =>
            (string?)body["reason"] == "shop" ? ChangeBalance("gem", (long)body["currencies"]!["gem"]!) : TestWorld.ErrorResponse(400));
        Assert.Null(((Wallet)Start()).Cheats);
        OrvalisPlatform.Shared(_world.Host)!.Dispose();
        _allowsCheats = true;
        var wallet = (Wallet)Start();

        Assert.Equal(15, _world.Await(() => wallet.Cheats!.AddFunds(Gems(5))).Value.Currencies["gem"].Amount);
        Assert.Equal(["gem"], _world.Await(() => wallet.Cheats!.AddFunds(Gems(1), WalletUpdatePolicy.CacheOnly)).Value.Currencies.Keys);
        Assert.Equal((15, 16), (_serverBalance["gem"], wallet.GetAmount("gem")));
        Assert.False(_world.Await(() => wallet.Cheats!.AddFunds(Gems(-1))).IsSuccessful);
    }

    [Fact]
    public void Wallet_observers_are_notified_of_each_balance_change()
    {
        var wallet = (Wallet)Start();
        wallet.Attach(this);

        Assert.True(_world.Start(() => new CurrencyGiver(wallet).Give(Gems(2).Currencies, "reward")).IsSuccessful);
        Assert.False(_world.Start(() => new CurrencyGiver(wallet).Give(new Dictionary<string, long> { ["gem"] = 1, ["wood"] = 1 })).IsSuccessful);
        Assert.True(wallet.ConvertFrom(5, "gem", "coin").IsSuccessful);
        Assert.Equal(WalletErrorType.InsufficientFunds, ((WalletError)wallet.ConvertFrom(8, "gem", "coin").Exception!).Error);
        Assert.Equal(WalletErrorType.UnknownConversionRate, ((WalletError)wallet.ConvertFrom(1, "gem", "gem").Exception!).Error);
        wallet.Detach(this);
        wallet.AddFunds(Gems(1));

        // 5 gems become 501 coins instead of 500 because the inverse rate is not exact and results are rounded up.
        Assert.Equal([(12, 0), (7, 0), (7, 501)], _balances);
        var earned = Assert.IsType<EarnCurrency>(Assert.Single(_events.Messages)).EarnTransaction;
        Assert.Equal((2, 12, "reward"), (earned.Amount, earned.Balance, earned.Kind));
    }

    [Fact]
    public void Converted_prices_are_rounded_up()
    {
        var chart = new CurrencyConversionChart([new("gem", "coin", 100), new("wood", "coin", 0), new("gem", "gem", 2)]);

        Assert.Equal(
            [5, 6, 0, null, null, null],
            new[] { ("gem", 500), ("gem", 501), ("gem", 0), ("wood", 1), ("coin", 1), ("iron", 1) }
                .Select(ask => chart.GetPriceForAmount(ask.Item1, "coin", ask.Item2)));
        Assert.Equal(501, chart.GetConversionResult("gem", "coin", 5));
        Assert.True(chart.CanConvertCurrency("coin", "gem"));
        Assert.False(chart.CanConvertCurrency("coin", "wood") || chart.CanConvertCurrency("gem", "gem"));
    }

    [Fact]
    public void Wallet_reports_why_it_could_not_start()
    {
        _world.Respond("/v1/wallet/init", static _ => TestWorld.ErrorResponse(404));
        var wallet = Build();
        Assert.Equal(WalletErrorType.NotInitialized, ((WalletError)_world.Await(() => wallet.GetWalletBalance()).Exception!).Error);
        _world.WaitUntil(() => _initializations.Count > 0);

        Assert.StartsWith("NetworkResponseError: failed initializing wallet from backend service. Please configure your game", _initializations[0]);
        Assert.False(wallet.IsInitialized);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Wallet_starts_after_a_failed_sign_in_once_the_player_has_an_account(bool isRecovered)
    {
        _world.Respond("/accounts", static _ => TestWorld.ErrorResponse(403));
        Build();
        _world.WaitUntil(() => _initializations.Count > 0);
        Assert.Equal(["NotInitialized: ProtocolError (403)"], _initializations);

        _world.WithAccounts();
        _world.Run(() =>
        {
            var platform = OrvalisPlatform.Shared(_world.Host)!;
            if (isRecovered)
                platform.Identification.UpdatePlayer(new Account.PlayerAccount { Id = "other" });
            else
                platform.Account.CreateOrAuthenticate();
        });
        _world.WaitUntil(() => _initializations.Count > 1);
        Assert.Equal("", _initializations[1]);
    }

    void Utilities.IObserver<Wallet>.Update(Utilities.IObservable<Wallet> observable) => _balances.Add((
        ((Wallet)observable).GetAmount("gem"),
        ((Wallet)observable).GetAmount("coin")));

    private static TransactionParams Gems(long amount) => new("shop", new Dictionary<string, long> { ["gem"] = amount });

    private object ChangeBalance(string type, long amount)
    {
        _serverBalance[type] += amount;
        return new { walletBalance = Balance };
    }

    private IWallet Build() =>
        _world.Build(builder => builder
            .WithAnalytics("taloran", new AnalyticsOptions { CustomAnalytics = _events })
            .WithWallet(new WalletOptions((_, error) => _initializations.Add($"{error}")) { AllowsCheats = _allowsCheats })).Wallet!;

    private IWallet Start()
    {
        var wallet = Build();
        _world.WaitUntil(() => wallet.IsInitialized);
        _events.Messages.Clear();
        return wallet;
    }
}
