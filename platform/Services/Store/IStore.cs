using Orvalis.Platform.Economy;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform;

/// <summary>
/// Sells products for the game's currencies and for real money. A failure is an <see cref="Error"/>, usually one of
/// <see cref="Errors"/>.
/// </summary>
public interface IStore
{
    /// <summary>Raised when a purchase with real money starts or ends.</summary>
    event Action<bool>? OnIapPendingInSessionChanged;

    bool IsInitialized { get; }

    /// <summary>Whether a purchase with real money is in progress. Until it ends, any other one fails.</summary>
    bool IsIapPendingInSession { get; }

    /// <summary>Fetches the current catalogue.</summary>
    Task<Result<StoreContent>> RequestStoreContent();

    /// <summary>Returns the catalogue from the last request, or null if the store is not ready.</summary>
    StoreContent? GetStoreContent();

    /// <summary>Fetches the orders that the player has not received yet.</summary>
    Task<Result<IReadOnlyList<Order>>> RequestPendingOrders();

    /// <summary>Returns the pending orders from the last request, or null if the store is not ready.</summary>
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
/// Options for the store. If the game has a wallet, it is the default for the charger and the converter. By default, the other
/// adapters do nothing.
/// </summary>
public sealed record StoreOptions
{
    public IContentGiver? ContentGiver { get; init; }

    public ICharger? Charger { get; init; }

    public ICurrencyConverter? CurrencyConverter { get; init; }

    public ICallIapToAcquireCurrencyHook? CallIapToAcquireCurrencyHook { get; init; }

    public IConversionConfirmationHook? ConversionConfirmationHook { get; init; }

    /// <summary>Called when the store is ready, or with the error if it is not.</summary>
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
