namespace Orvalis.Platform.Economy;

/// <summary>Gives currencies to the player.</summary>
public interface ICurrencyGiver
{
    /// <summary>Gives all of the amounts, or gives nothing and returns the error.</summary>
    Result Give(IReadOnlyDictionary<string, long> currencies, string reason = "");
}

/// <summary>Adds currencies to the wallet on this device only.</summary>
public sealed class CurrencyGiver(IWallet wallet) : ICurrencyGiver
{
    public Result Give(IReadOnlyDictionary<string, long> currencies, string reason = "")
    {
        var added = wallet.AddFunds(new TransactionParams(reason, currencies));
        added.IfSuccess(_ => (wallet as Wallet)?.ReportEarned(currencies, reason));
        return added.WithoutValue();
    }
}
