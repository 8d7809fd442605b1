using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Economy;

internal static class WalletRoutes
{
    public static readonly Route<object?, WalletStart> Initialize = Route.Get<object?, WalletStart>("/v1/wallet/init");

    public static readonly Route<object?, WalletAnswer> GetWallet = Route.Get<object?, WalletAnswer>("/v1/wallet");

    public static readonly Route<object?, WalletConfig> GetConversionRates = Route.Get<object?, WalletConfig>("/v1/wallet/conversions");

    public static readonly Route<TransactionParams, WalletAnswer> DeductFunds = Route.Post<TransactionParams, WalletAnswer>(
        "/v1/wallet/deduct",
        static ask => new { ask.Currencies, reason = ask.TransactionLocation });

    public static readonly Route<TransactionParams, WalletAnswer> AddFunds = Route.Post<TransactionParams, WalletAnswer>(
        "/v1/wallet/add",
        static ask => new { ask.Currencies, reason = ask.TransactionLocation });

    public static readonly Route<ConvertFundsRequest, WalletAnswer> ConvertFunds = Route.Post<ConvertFundsRequest, WalletAnswer>("/v1/wallet/convert");
}

internal sealed record ConvertFundsRequest(string SourceCurrencyType, string DestinationCurrencyType, long DestinationCurrencyAmount, string Reason);

/// <param name="WalletConfigJson">A <see cref="WalletConfig"/> as text.</param>
internal sealed record WalletStart(string? WalletConfigJson, WalletBalance? WalletBalance);

internal sealed record WalletConfig(IReadOnlyList<CurrencyConversionRate>? ConversionRates);

internal sealed record WalletAnswer(WalletBalance? WalletBalance);
