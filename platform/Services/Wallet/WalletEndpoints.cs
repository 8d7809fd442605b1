using Newtonsoft.Json;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Economy;

internal static class WalletEndpoints
{
    public static readonly Endpoint<object?, WalletInitResponse> Initialize = Endpoint.Get<object?, WalletInitResponse>("/v1/wallet/init");

    public static readonly Endpoint<object?, WalletResponse> GetWallet = Endpoint.Get<object?, WalletResponse>("/v1/wallet");

    public static readonly Endpoint<object?, WalletConfig> GetConversionRates = Endpoint.Get<object?, WalletConfig>("/v1/wallet/conversions");

    public static readonly Endpoint<TransactionParams, WalletResponse> DeductFunds = Endpoint.Post<TransactionParams, WalletResponse>(
        "/v1/wallet/deduct",
        static request => new { request.Currencies, reason = request.TransactionLocation }) with
    { IsSentOnce = true };

    public static readonly Endpoint<TransactionParams, WalletResponse> AddFunds = Endpoint.Post<TransactionParams, WalletResponse>(
        "/v1/wallet/add",
        static request => new { request.Currencies, reason = request.TransactionLocation }) with
    { IsSentOnce = true };

    public static readonly Endpoint<ConvertFundsRequest, WalletResponse> ConvertFunds =
        Endpoint.Post<ConvertFundsRequest, WalletResponse>("/v1/wallet/convert") with { IsSentOnce = true };
}

internal sealed record ConvertFundsRequest(string SourceCurrencyType, string DestinationCurrencyType, long DestinationCurrencyAmount, string Reason);

/// <param name="WalletConfigJson">A <see cref="WalletConfig"/> as JSON.</param>
internal sealed record WalletInitResponse(string? WalletConfigJson, WalletBalance? WalletBalance);

internal sealed record WalletConfig(
    [property: JsonConverter(typeof(LenientListConverter<CurrencyConversionRate>))] IReadOnlyList<CurrencyConversionRate>? ConversionRates);

internal sealed record WalletResponse(WalletBalance? WalletBalance);
