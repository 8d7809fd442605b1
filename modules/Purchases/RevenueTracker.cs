/*
 * Converts successful purchases to US dollars, which takes both the product's price and the
 * exchange rates. A purchase that arrives before both are known waits in RevenueStorage, and a new
 * product list or new rates trigger another attempt. Each attempt goes through Process, which uses
 * the transaction id to count a purchase only once. Product data is held in memory only, so
 * nothing is counted until ProductsListUpdated has been called.
 */
using System.Globalization;
using Engine;

namespace Qel.Modules;

/// <summary>Calculates the revenue of each purchase in US dollars and reports it once.</summary>
public sealed class RevenueTracker
{
    // The fraction of the price that remains after the store's commission.
    private const float NetShare = 0.7f;

    private readonly EngineHost _host;
    private readonly IAnalytics _analytics;
    private readonly ExchangeRatesManager _rates;
    private readonly RevenueStorage _storage;
    /// <summary>
    /// Keyed by SKU. Entries are added or replaced but never removed, so a product that is missing
    /// from a later list keeps its last known price.
    /// </summary>
    private readonly Dictionary<string, Iap.ProductInfo> _products = [];

    public RevenueTracker(EngineHost host, IAnalytics analytics)
    {
        (_host, _analytics, _rates, _storage) = (host, analytics, new ExchangeRatesManager(host), new RevenueStorage(host));
        _rates.RatesUpdated += TrackUnprocessedTransactions;
    }

    /// <summary>Raised once for each purchase, as soon as its revenue is known.</summary>
    public event Action<NetTransaction>? RevenueEvent;

    public double GetTotalNetRevenue() => _storage.TotalNetRevenue;

    public double GetTotalGrossRevenue() => _storage.TotalGrossRevenue;

    public void PurchaseEvent(Iap.Transaction transaction)
    {
        if (transaction.Success)
            Process(new NetTransaction(transaction.TransactionId ?? "", transaction.ProductSku));
    }

    public void ProductsListUpdated(IReadOnlyList<Iap.ProductInfo> products)
    {
        IntentToBuy();
        foreach (var product in products)
            _products[product.Sku] = product;
        // This has to follow the loop, because each retry looks up its price in _products.
        TrackUnprocessedTransactions();
    }

    /// <summary>Fetches the latest exchange rates because the player may soon buy something.</summary>
    public void IntentToBuy() => _rates.FetchExchangeRates();

    /// <summary>Tries again to calculate the revenue of all purchases for which this has failed so far.</summary>
    public void TrackUnprocessedTransactions()
    {
        if (!_rates.RatesAvailable)
            return;
        // Process can remove entries from this list, and changing a list while it is enumerated
        // throws, so the loop runs over a copy.
        foreach (var transaction in _storage.Unprocessed.ToArray())
            Process(transaction);
    }

    private void Process(NetTransaction transaction)
    {
        if (_storage.IsTransactionTracked(transaction.TransactionId))
        {
            // A purchase that was already counted may still be waiting. Removing it here keeps it
            // out of later retries.
            _storage.Forget(transaction);
            return;
        }
        if (_products.GetValueOrDefault(transaction.SKU) is { } product)
            transaction = transaction with { CurrencyCode = product.CurrencyCode, Price = product.PriceValue };
        else
            product = null;
        if (product == null || !_rates.RatesAvailable)
        {
            // Storage ignores an id that is already waiting, so a failed retry adds no second
            // entry, although it is reported again.
            _storage.SaveUnprocessedTransaction(transaction);
            Report("revenue-not-tracked", transaction);
            return;
        }
        // If the price converts to 10 USD, gross is 10 and net is 10 * 0.7 = 7.
        var gross = _rates.ConvertToUSD(product.CurrencyCode, product.PriceValue);
        transaction = transaction with { GrossRevenueUsd = gross, NetRevenueUsd = gross * NetShare };
        // Storing comes first so that the totals include this purchase when event handlers and the
        // report read them.
        _storage.TrackTransaction(transaction);
        _host.Raise(RevenueEvent, transaction, this);
        Report("revenue-tracked", transaction);
    }

    private void Report(string name, NetTransaction transaction) => _analytics.SendEvent($"[revenue-tracker] {name}", new Dictionary<string, string>
    {
        ["currency-code"] = transaction.CurrencyCode ?? "NULL",
        ["user-price"] = Format(transaction.Price),
        ["transaction-id"] = transaction.TransactionId,
        ["product-sku"] = transaction.SKU,
        ["net-revenue"] = Format(transaction.NetRevenueUsd),
        ["gross-revenue"] = Format(transaction.GrossRevenueUsd),
        ["total-net-revenue"] = Format(_storage.TotalNetRevenue),
        ["total-gross-revenue"] = Format(_storage.TotalGrossRevenue),
        ["exchange-timestamp"] = _rates.Timestamp.ToString(CultureInfo.InvariantCulture),
    });

    private static string Format(float number) => number.ToString(CultureInfo.InvariantCulture);
}
