using Orvalis.Platform.Economy;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform;

/// <summary>
/// Sells products for the game's currencies and for real money. A failed call returns an <see cref="Error"/>, such as those in
/// <see cref="Errors"/>.
/// </summary>
public interface IStore
{
    /// <summary>Raised with true when a payment with real money starts, and with false when it ends.</summary>
    event Action<bool>? OnIapPendingInSessionChanged;

    bool IsInitialized { get; }

    /// <summary>Whether a payment with real money is in progress. Until it ends, other purchases with real money fail.</summary>
    bool IsIapPendingInSession { get; }

    /// <summary>Fetches the current catalogue.</summary>
    Task<Result<StoreContent>> RequestStoreContent();

    /// <summary>Returns the last fetched catalogue, or null if the store is not ready.</summary>
    StoreContent? GetStoreContent();

    /// <summary>Fetches the pending orders. Some may already have been received (see <see cref="Order.IsClaimed"/>) or refunded.</summary>
    Task<Result<IReadOnlyList<Order>>> RequestPendingOrders();

    /// <summary>Returns the last fetched pending orders, or null if the store is not ready.</summary>
    IReadOnlyList<Order>? GetPendingOrders();

    /// <summary>
    /// Delivers everything that the player has paid for with real money but not received. The store itself only does this
    /// before it asks a player to buy currencies with real money.
    /// </summary>
    Task<Result<IReadOnlyList<Order>>> ClaimPendingOrders();

    /// <summary>Buys a product from the store. Returns what the player received.</summary>
    Task<Result<Content>> Buy(PurchaseParams purchase);

    /// <summary>Buys an offer that the game received from another source.</summary>
    Task<Result<Content>> Buy(Product? product, PurchaseParams purchase);
}

/// <summary>
/// Options for the store. By default, players pay and convert currencies with the wallet, if the game has one. The other adapters
/// do nothing by default.
/// </summary>
public sealed record StoreOptions
{
    public IContentGiver? ContentGiver { get; init; }

    public ICharger? Charger { get; init; }

    public ICurrencyConverter? CurrencyConverter { get; init; }

    public ICallIapToAcquireCurrencyHook? CallIapToAcquireCurrencyHook { get; init; }

    public IConversionConfirmationHook? ConversionConfirmationHook { get; init; }

    /// <summary>
    /// Called with the store when it is ready, or with an error. If only the app store has failed, players can still pay with
    /// currencies.
    /// </summary>
    public Action<IStore?, Error?>? StoreInitialized { get; init; }

    public int StartPurchaseTimeoutInSeconds { get; init; }

    internal string? WebhookCredential { get; init; } = BuildSettings.PurchaseWebhookCredential;

    internal bool AllowsCheats { get; init; } = BuildSettings.AllowsCheats;
}

/// <summary>Delivers currencies and items to the player. An exception means that the player has not received them.</summary>
public interface IContentGiver
{
    void Give(Content content);
}

/// <summary>Offers currencies for real money to a player who does not have enough.</summary>
public interface ICallIapToAcquireCurrencyHook
{
    /// <summary>Returns the ID of the product that the player has chosen, or null.</summary>
    Task<string?> CallIapToAcquireCurrencyHook(IReadOnlyDictionary<string, long> missingCurrencies);
}

/// <summary>Asks players whether they want to pay with another currency.</summary>
public interface IConversionConfirmationHook
{
    Task<bool> ConversionConfirmationHook(IReadOnlyList<ConversionPair> currenciesToBeConverted);
}
