using Catalog.Modules.Wallet;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Persistence;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <summary>The player's wallet. Notifies its observers of each change to the balance or the rates.</summary>
internal sealed class Wallet(OrvalisPlatform platform, WalletOptions options) : Observable<Wallet>, IWallet, IBalanceTracker, IDisposable
{
    private const int RetryPause = 2_000;

    private readonly ServiceClient _service = new(platform.NetworkClient, PlatformServiceHosts.WalletHost);
    private Task _purchases = Task.CompletedTask;

    /// <summary>The last conversion that had to wait for the service.</summary>
    private Task _conversion = Task.CompletedTask;

    /// <summary>Whether the known balance may be wrong, for example because a transaction got no response.</summary>
    private bool _isUncertain;

    /// <summary>Lets requests run one at a time. Replaced for each account to ignore late responses for the previous one.</summary>
    private SemaphoreSlim _requestLock = new(1);

    public WalletOptions Options => options;

    public bool IsInitialized { get; private set; }

    /// <summary>The player's balance, as far as this device knows.</summary>
    public WalletBalance Balance
    {
        get;
        private set
        {
            field = value;
            Notify();
        }
    } = new();

    public CurrencyConversionChart Conversions
    {
        get;
        private set
        {
            field = value;
            Notify();
        }
    } = new([]);

    /// <summary>Tools for developers. Null in builds for players.</summary>
    public WalletCheats? Cheats => options.AllowsCheats ? new WalletCheats(platform, this) : null;

    /// <summary>Loads the balance and the rates for the current player and reports the result to the game.</summary>
    /// <param name="token">Cancelled when another account signs in or the platform is disposed of.</param>
    public async Task Initialize(CancellationToken token = default)
    {
        Dispose();
        _isUncertain = false;
        Balance = new();
        _purchases = _conversion = Task.CompletedTask;
        platform.Logger.LogDebug("Initializing wallet from the backend service");
        if (await FetchWallet(platform.NetworkClient.DefaultOptions with { CancellationToken = token }))
            return;
        // Keeps trying after reporting the error. Otherwise, players could not pay with currencies until they restart the game.
        await platform.Host.Delay(RetryPause, token);
        await FetchWallet(PlatformNetworkingOptions.RetryUntilAnswered(token));
    }

    /// <summary>Drops all waiting requests. Otherwise, the next player would pay for them.</summary>
    public void Dispose()
    {
        IsInitialized = false;
        _requestLock = new SemaphoreSlim(1);
    }

    public void TrackPurchase(Task purchase) => _purchases = Task.WhenAll(_purchases, purchase);

    public void MarkUncertain() => _isUncertain = true;

    public async Task<Exception?> EnsureUpToDate()
    {
        while (!_conversion.IsCompleted)
            await _conversion;
        return _isUncertain ? (await GetWalletBalance(useCacheIfAvailable: false)).Exception : null;
    }

    public Task<Result<WalletBalance>> GetWalletBalance(bool useCacheIfAvailable = true) =>
        useCacheIfAvailable && IsInitialized
            ? Task.FromResult(Result<WalletBalance>.Success(Balance))
            : RunExclusively("getting wallet balance", () => UpdateBalance(WalletEndpoints.GetWallet, null, "requesting the wallet balance"));

    public Task<Result<WalletBalance>> AddFundsAtService(TransactionParams transaction) =>
        RunExclusively("adding funds", () => UpdateBalance(WalletEndpoints.AddFunds, transaction, "adding funds"));

    public async Task<Result<CurrencyConversionChart>> GetConversionRates(bool useCacheIfAvailable = true)
    {
        if (!IsInitialized)
            return NotInitialized<CurrencyConversionChart>("getting wallet currency conversion rates");
        if (!useCacheIfAvailable)
        {
            var response = await _service.Call(WalletEndpoints.GetConversionRates, null);
            if (response.Value?.ConversionRates is not { } rates)
                return Fail<CurrencyConversionChart>(WalletErrorType.NetworkResponseError, $"failed requesting the currency rates: {response.Exception?.Message}");
            Conversions = new CurrencyConversionChart(rates);
        }
        return Result<CurrencyConversionChart>.Success(Conversions);
    }

    public Result<WalletBalance> AddFunds(TransactionParams transaction)
    {
        if (!IsInitialized)
            return NotInitialized<WalletBalance>("adding funds to wallet", "wallet");
        platform.Logger.LogDebug("Adding currency funds (client only).");
        foreach (var (type, amount) in transaction.Currencies)
        {
            if (!Balance.Currencies.TryGetValue(type, out var currency))
                return UnknownCurrency<WalletBalance>($"adding funds for currency {type} (unknown currency)", type);
            if (amount < 0 || currency.Amount > long.MaxValue - amount)
                return Fail<WalletBalance>(WalletErrorType.InvalidCurrencyAmount, $"failed adding funds for currency {type} (invalid currency amount): Currency amount {amount} is invalid.");
        }
        foreach (var (type, amount) in transaction.Currencies)
            Change(type, amount);
        return Result<WalletBalance>.Success(Balance);
    }

    public Task<Result<WalletBalance>> DeductFunds(
        TransactionParams transaction,
        WalletUpdatePolicy updatePolicy = WalletUpdatePolicy.SyncCacheWithService) => Execute(updatePolicy, "deducting funds", async () =>
    {
        platform.Logger.LogDebug($"Deducting currency funds with update policy {updatePolicy}.");
        foreach (var (type, amount) in transaction.Currencies)
        {
            if (!Balance.Currencies.TryGetValue(type, out var currency))
                return UnknownCurrency<WalletBalance>($"deducting funds for currency {type} (unknown currency)", type);
            if (amount < 0)
                return Fail<WalletBalance>(WalletErrorType.InvalidCurrencyAmount, $"failed deducting funds for currency {type} (invalid currency amount): Currency amount {amount} is invalid.");
            if (currency.Amount < amount)
                return Fail<WalletBalance>(WalletErrorType.InsufficientFunds, $"failed deducting funds for currency ({type}, {amount}): insufficient funds (cache)");
        }
        foreach (var (type, amount) in transaction.Currencies)
            Change(type, -amount);
        if (updatePolicy == WalletUpdatePolicy.CacheOnly)
            return Result<WalletBalance>.Success(Balance);
        var result = await UpdateBalance(WalletEndpoints.DeductFunds, transaction, "deducting funds");
        if (result.IsSuccessful)
            ReportSpent(transaction.Currencies, transaction.TransactionLocation);
        return result;
    });

    public Result<IReadOnlyDictionary<string, long>> GetConversionCosts(string destinationCurrencyType, long destinationAmount)
    {
        if (!IsInitialized)
            return NotInitialized<IReadOnlyDictionary<string, long>>("getting wallet conversion costs");
        if (!Balance.Currencies.ContainsKey(destinationCurrencyType))
            return UnknownCurrency<IReadOnlyDictionary<string, long>>($"get conversion cost for currency {destinationCurrencyType} (unknown currency)", destinationCurrencyType);
        if (destinationAmount < 0)
            return Fail<IReadOnlyDictionary<string, long>>(WalletErrorType.InvalidCurrencyAmount, $"failed get conversion cost for currency {destinationCurrencyType} (invalid amount)");
        var costs = new Dictionary<string, long>();
        foreach (var source in Conversions.Rates.Keys)
        {
            if (Conversions.GetPriceForAmount(source, destinationCurrencyType, destinationAmount) is { } price)
                costs.Add(source, price);
        }
        return costs.Count > 0
            ? Result<IReadOnlyDictionary<string, long>>.Success(costs)
            : Fail<IReadOnlyDictionary<string, long>>(WalletErrorType.UnknownConversionRate, $"failed get conversion cost for currency {destinationCurrencyType}: unknown conversion rate");
    }

    public Task<Result<WalletBalance>> ConvertFunds(
        string sourceCurrencyType,
        string destinationCurrencyType,
        long destinationAmount,
        string reason,
        WalletUpdatePolicy updatePolicy = WalletUpdatePolicy.SyncCacheWithService)
    {
        var conversion = Execute(
            updatePolicy,
            "converting wallet funds",
            () => Convert(new ConvertFundsRequest(sourceCurrencyType, destinationCurrencyType, destinationAmount, reason), updatePolicy));
        if (!conversion.IsCompleted)
            _conversion = conversion;
        return conversion;
    }

    /// <summary>Converts an amount into another currency on this device only.</summary>
    public Result<WalletBalance> ConvertFrom(long sourceAmount, string sourceCurrencyType, string destinationCurrencyType)
    {
        var conversion = CreateConversion(
            sourceCurrencyType,
            destinationCurrencyType,
            sourceAmount,
            Conversions.GetConversionResult(sourceCurrencyType, destinationCurrencyType, sourceAmount));
        return conversion.IsSuccessful ? Convert(conversion.Value) : Result<WalletBalance>.Error(conversion.Exception);
    }

    /// <summary>Adds an amount, which can be negative, to the known balance of a currency.</summary>
    public void Change(string type, long amount)
    {
        Balance.Currencies[type].Amount += amount;
        Notify();
    }

    /// <summary>Returns the known balance of a currency, or 0 if the wallet does not contain the currency.</summary>
    public long GetAmount(string type) => Balance.Currencies.GetValueOrDefault(type)?.Amount ?? 0;

    /// <summary>Reports to analytics what the player has spent, and what is left.</summary>
    public void ReportSpent(IReadOnlyDictionary<string, long> currencies, string reason)
    {
        foreach (var (type, amount) in currencies)
            platform.Report(() => new SpendCurrency { SpendTransaction = CreateTransaction(type, amount, GetAmount(type), reason) });
    }

    /// <summary>Reports to analytics what the player has received, and the new balance.</summary>
    public void ReportEarned(IReadOnlyDictionary<string, long> currencies, string reason)
    {
        foreach (var (type, amount) in currencies)
            platform.Report(() => new EarnCurrency { EarnTransaction = CreateTransaction(type, amount, GetAmount(type), reason) });
    }

    private static Transaction CreateTransaction(string type, long amount, long balance, string reason) =>
        new() { CurrencyType = type, Amount = amount, Balance = balance, Kind = reason };

    private static Result<T> Fail<T>(WalletErrorType type, string reason) => Result<T>.Error(new WalletError(type, reason));

    private static Result<T> UnknownCurrency<T>(string description, string type) =>
        Fail<T>(WalletErrorType.UnknownCurrencyType, $"failed {description}: Currency type {type} does not exist.");

    private static Result<T> NotInitialized<T>(string description, string subject = "wallet SDK") =>
        Fail<T>(WalletErrorType.NotInitialized, $"failed {description} because {subject} has not been initialized yet.");

    /// <summary>Loads the wallet and reports the result to the game. Returns false if another attempt is worthwhile.</summary>
    private async Task<bool> FetchWallet(PlatformNetworkingOptions requestOptions)
    {
        var response = await new ServiceClient(platform.NetworkClient, PlatformServiceHosts.WalletHost, requestOptions).Call(WalletEndpoints.Initialize, null);
        requestOptions.CancellationToken.ThrowIfCancellationRequested();
        var error = LoadInitialState(response);
        IsInitialized = error == null;
        if (error == null)
            platform.Logger.LogInfo("Wallet service was successfully initialized");
        else
            platform.Logger.LogError($"Failed to initialize the Wallet service because the Wallet content could not be fetched: {error}");
        platform.ReportInitialized(options.Initialized, error == null ? this : null, error);
        return response.Exception is not ServiceException { Code: <= 0 or >= 500 };
    }

    /// <summary>Runs an operation. Operations that involve the service wait for earlier ones, and all others run immediately.</summary>
    private Task<Result<WalletBalance>> Execute(WalletUpdatePolicy updatePolicy, string description, Func<Task<Result<WalletBalance>>> operation) =>
        updatePolicy == WalletUpdatePolicy.SyncCacheWithService ? RunExclusively(description, operation)
        : IsInitialized ? operation()
        : Task.FromResult(NotInitialized<WalletBalance>(description));

    private async Task<Result<WalletBalance>> RunExclusively(string description, Func<Task<Result<WalletBalance>>> operation)
    {
        var requestLock = _requestLock;
        await requestLock.WaitAsync();
        try
        {
            return IsInitialized && requestLock == _requestLock ? await operation() : NotInitialized<WalletBalance>(description);
        }
        finally
        {
            requestLock.Release();
        }
    }

    /// <summary>Sends a request and replaces the known balance with the one in the response. Returns a copy of the new balance.</summary>
    private async Task<Result<WalletBalance>> UpdateBalance<T>(Endpoint<T, WalletResponse> endpoint, T request, string description)
    {
        var requestLock = _requestLock;
        var purchases = await AwaitPurchases();
        if (requestLock != _requestLock)
            return NotInitialized<WalletBalance>(description);
        var response = await _service.Call(endpoint, request);
        var isOutdated = false;
        while (response.IsSuccessful && requestLock == _requestLock && purchases != _purchases)
        {
            purchases = await AwaitPurchases();
            var newer = await _service.Call(WalletEndpoints.GetWallet, null);
            isOutdated = !newer.IsSuccessful;
            response = isOutdated ? response : newer;
        }
        if (requestLock != _requestLock)
            return NotInitialized<WalletBalance>(description);
        if (response.Value?.WalletBalance is not { } balance)
        {
            // Even if the service rejected the request, the balance may be wrong: this device may have deducted the amount
            // already, or expected a higher balance.
            _isUncertain |= endpoint.IsSentOnce;
            return Fail<WalletBalance>(WalletErrorType.NetworkResponseError, $"failed {description}: {response.Exception?.Message}");
        }
        _isUncertain = isOutdated;
        Balance = balance;
        return Result<WalletBalance>.Success(balance.Copy());
    }

    /// <summary>Waits for all tracked purchases and returns their task. Each new purchase replaces the task in _purchases.</summary>
    private async Task<Task> AwaitPurchases()
    {
        while (!_purchases.IsCompleted)
            await _purchases;
        return _purchases;
    }

    private WalletError? LoadInitialState(Result<WalletInitResponse> response)
    {
        var (hint, problem) = response.Exception is ServiceException { Code: 404 }
            ? ("Please configure your game in the wallet service (backend) because a wallet config could not be found for your game", response.Exception.Message)
            : ("Please, check your internet connection, required for initializing the Wallet", response.Exception?.Message ?? "failed to deserialize wallet config JSON");
        if (response.Value?.WalletBalance is not { } balance
            || PlatformJson.ReadResponse<WalletConfig>(response.Value.WalletConfigJson ?? "") is not { } config)
            return new WalletError(WalletErrorType.NetworkResponseError, $"failed initializing wallet from backend service. {hint}: {problem}");
        Balance = balance;
        Conversions = new CurrencyConversionChart(config.ConversionRates ?? []);
        return null;
    }

    /// <summary>Returns both amounts of a conversion, or an error if it is not possible, for example because the player cannot afford it.</summary>
    private Result<ConversionPair> CreateConversion(string source, string destination, long? price, long? yield)
    {
        var conversion = $"converting funds for currency ({source}, {destination})";
        if (!Balance.Currencies.TryGetValue(source, out var spent))
            return UnknownCurrency<ConversionPair>(conversion, source);
        if (!Balance.Currencies.TryGetValue(destination, out var earned))
            return UnknownCurrency<ConversionPair>(conversion, destination);
        if (price < 0 || yield < 0 || earned.Amount > long.MaxValue - yield)
            return Fail<ConversionPair>(WalletErrorType.InvalidCurrencyAmount, $"failed {conversion} (invalid currency amount): Currency amount {yield ?? price} is invalid.");
        if (price == null || yield == null)
            return Fail<ConversionPair>(WalletErrorType.UnknownConversionRate, $"failed converting funds for currency {destination} due to unknown conversion rate");
        return spent.Amount < price
            ? Fail<ConversionPair>(WalletErrorType.InsufficientFunds, $"failed {conversion}: insufficient funds (cache)")
            : Result<ConversionPair>.Success(new ConversionPair(new Currency(source, price.Value), new Currency(destination, yield.Value)));
    }

    private async Task<Result<WalletBalance>> Convert(ConvertFundsRequest request, WalletUpdatePolicy updatePolicy)
    {
        var (sourceCurrencyType, destinationCurrencyType, destinationAmount, reason) = request;
        if (sourceCurrencyType == destinationCurrencyType)
            return Fail<WalletBalance>(WalletErrorType.UnknownConversionRate, "failed converting wallet funds because the source and destination currency types are equal and must be different.");
        var conversion = CreateConversion(
            sourceCurrencyType,
            destinationCurrencyType,
            Conversions.GetPriceForAmount(sourceCurrencyType, destinationCurrencyType, destinationAmount),
            destinationAmount);
        if (!conversion.IsSuccessful)
            return Result<WalletBalance>.Error(conversion.Exception);
        if (updatePolicy == WalletUpdatePolicy.CacheOnly)
            return Convert(conversion.Value);
        var price = conversion.Value.Source.Amount;
        var (sourceBalance, destinationBalance) = (GetAmount(sourceCurrencyType), GetAmount(destinationCurrencyType));
        platform.Logger.LogDebug($"Converting {sourceCurrencyType} currencies to get {destinationAmount} {destinationCurrencyType} on server.");
        var result = await UpdateBalance(WalletEndpoints.ConvertFunds, request, "converting funds");
        if (result.IsSuccessful)
        {
            platform.Report(() => new ConvertCurrency
            {
                SpendTransaction = CreateTransaction(sourceCurrencyType, price, sourceBalance, reason),
                EarnTransaction = CreateTransaction(destinationCurrencyType, destinationAmount, destinationBalance, reason),
            });
            platform.Logger.LogDebug("Currencies converted successfully on server.");
        }
        return result;
    }

    private Result<WalletBalance> Convert(ConversionPair conversion)
    {
        Change(conversion.Source.Type, -conversion.Source.Amount);
        Change(conversion.Target.Type, conversion.Target.Amount);
        return Result<WalletBalance>.Success(Balance);
    }
}
