namespace Orvalis.Platform.Economy;

/// <summary>Hands currencies to the player.</summary>
public interface ICurrencyGiver
{
    /// <summary>Gives all of the amounts, or nothing and answers why.</summary>
    Result Give(IReadOnlyDictionary<string, long> currencies, string reason = "");
}

/// <summary>Adds what the player gets to the wallet, on this device alone.</summary>
public sealed class CurrencyGiver(IWallet wallet) : ICurrencyGiver
{
    public Result Give(IReadOnlyDictionary<string, long> currencies, string reason = "")
    {
        var added = wallet.AddFunds(new TransactionParams(reason, currencies));
        added.IfSuccess(_ => (wallet as Wallet)?.ReportEarned(currencies, reason));
        return added.WithoutValue();
    }
}
