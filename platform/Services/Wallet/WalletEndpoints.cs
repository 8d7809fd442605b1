using Newtonsoft.Json;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Economy;

internal static class WalletEndpoints
{
    public static readonly Endpoint<object?, WalletStart> Initialize = Endpoint.Get<object?, WalletStart>("/v1/wallet/init");

    public static readonly Endpoint<object?, WalletAnswer> GetWallet = Endpoint.Get<object?, WalletAnswer>("/v1/wallet");

    public static readonly Endpoint<object?, WalletConfig> GetConversionRates = Endpoint.Get<object?, WalletConfig>("/v1/wallet/conversions");

    public static readonly Endpoint<TransactionParams, WalletAnswer> DeductFunds = Endpoint.Post<TransactionParams, WalletAnswer>(
        "/v1/wallet/deduct",
        static ask => new { ask.Currencies, reason = ask.TransactionLocation }) with
    { IsSentOnce = true };

    public static readonly Endpoint<TransactionParams, WalletAnswer> AddFunds = Endpoint.Post<TransactionParams, WalletAnswer>(
        "/v1/wallet/add",
        static ask => new { ask.Currencies, reason = ask.TransactionLocation }) with
    { IsSentOnce = true };

    public static readonly Endpoint<ConvertFundsRequest, WalletAnswer> ConvertFunds = Endpoint.Post<ConvertFundsRequest, WalletAnswer>("/v1/wallet/convert") with { IsSentOnce = true };
}

internal sealed record ConvertFundsRequest(string SourceCurrencyType, string DestinationCurrencyType, long DestinationCurrencyAmount, string Reason);

/// <param name="WalletConfigJson">A <see cref="WalletConfig"/> as text.</param>
internal sealed record WalletStart(string? WalletConfigJson, WalletBalance? WalletBalance);

internal sealed record WalletConfig([property: JsonConverter(typeof(ReadableEntries<CurrencyConversionRate>))] IReadOnlyList<CurrencyConversionRate>? ConversionRates);

internal sealed record WalletAnswer(WalletBalance? WalletBalance);
