using Orvalis.Platform.Economy;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform;

/// <summary>Sells goods for currencies of the game and for real money. Failures are <see cref="Error"/>s, most of them from <see cref="Errors"/>.</summary>
public interface IStore
{
    /// <summary>Raised when a purchase for real money begins or ends.</summary>
    event Action<bool>? OnIapPendingInSessionChanged;

    bool IsInitialized { get; }

    /// <summary>Whether a purchase for real money is under way; another one has to wait for its end.</summary>
    bool IsIapPendingInSession { get; }

    /// <summary>Fetches all goods anew.</summary>
    Task<Result<StoreContent>> RequestStoreContent();

    /// <summary>The goods that were fetched last, or null before there are any.</summary>
    StoreContent? GetStoreContent();

    /// <summary>Fetches the orders whose goods the player has not got yet.</summary>
    Task<Result<IReadOnlyList<Order>>> RequestPendingOrders();

    /// <summary>The orders that were fetched last, or null before the store is ready.</summary>
    IReadOnlyList<Order>? GetPendingOrders();

    /// <summary>Gives the player everything that was paid for with real money and never arrived. By itself the store does that only before it would ask a player for money to pay with.</summary>
    Task<Result<IReadOnlyList<Order>>> ClaimPendingOrders();

    /// <summary>Sells a product of the store, and answers what the player got.</summary>
    Task<Result<Content>> Buy(PurchaseParams purchase);

    /// <summary>Sells an offer that the game got from elsewhere.</summary>
    Task<Result<Content>> Buy(Product? product, PurchaseParams purchase);
}

/// <summary>Switches the store on. What a game leaves out does nothing, or comes from the wallet if there is one.</summary>
public sealed record StoreOptions
{
    public IContentGiver? ContentGiver { get; init; }

    public ICharger? Charger { get; init; }

    public ICurrencyConverter? CurrencyConverter { get; init; }

    public ICallIapToAcquireCurrencyHook? CallIapToAcquireCurrencyHook { get; init; }

    public IConversionConfirmationHook? ConversionConfirmationHook { get; init; }

    /// <summary>Hears once the store is ready, or why it is not.</summary>
    public Action<IStore?, Error?>? StoreInitialized { get; init; }

    public int StartPurchaseTimeoutInSeconds { get; init; }

    internal string? WebhookCredential { get; init; } = BuildSettings.PurchaseWebhookCredential;

    internal bool AllowsCheats { get; init; } = BuildSettings.AllowsCheats;
}

/// <summary>Hands goods to the player; an exception means that they did not arrive.</summary>
public interface IContentGiver
{
    void Give(Content content);
}

/// <summary>Lets a player who lacks currencies buy some for real money.</summary>
public interface ICallIapToAcquireCurrencyHook
{
    /// <summary>Answers the product that the player has chosen, or null.</summary>
    Task<string?> CallIapToAcquireCurrencyHook(IReadOnlyDictionary<string, long> missingCurrencies);
}

/// <summary>Asks players whether they want to pay with another currency.</summary>
public interface IConversionConfirmationHook
{
    Task<bool> ConversionConfirmationHook(IReadOnlyList<ConversionPair> currenciesToBeConverted);
}
