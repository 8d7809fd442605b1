using System.Globalization;
using Engine.Loop;

namespace Qel.Modules.Device;

/// <summary>What a player says to a price.</summary>
public enum PlayMoneyAnswer
{
    Paid,
    Cancelled,

    /// <summary>The bank refuses.</summary>
    Declined,

    /// <summary>Somebody else must agree first.</summary>
    Pending,
}

/// <summary>How a host asks its player to pay with play money.</summary>
public sealed class PlayMoney
{
    /// <summary>
    /// Shows a dialog with a product and its price, which leaves no doubt that no real money is spent. Without one nothing can
    /// be bought.
    /// </summary>
    public Func<PlayMoneyProduct, Task<PlayMoneyAnswer>>? Ask { get; set; }

    /// <summary>What the player can spend; without one there is no end to it.</summary>
    public Purse? Purse { get; set; }

    /// <summary>What can be bought, by the ids of the products.</summary>
    public IReadOnlyDictionary<string, PlayMoneyProduct> Products { get; set; } = new Dictionary<string, PlayMoneyProduct>();

    /// <summary>Asks the player for the price of a product and takes it; what costs more than is left is declined.</summary>
    /// <param name="order">The id of the order under which the price is taken.</param>
    /// <param name="write">Write-ahead: writes the order down before its price is taken, and answers whether it could.</param>
    public async Task<PlayMoneyAnswer> Pay(PlayMoneyProduct product, string order = "", Func<bool>? write = null)
    {
        Func<Task<PlayMoneyAnswer>>? dialog = Ask == null ? null : () => Ask(product);
        var answer = await dialog.Ask(PlayMoneyAnswer.Declined);
        if (answer is not (PlayMoneyAnswer.Paid or PlayMoneyAnswer.Pending))
            return answer;
        return write?.Invoke() == false || Purse?.TryTake(product.Price, order) == false ? PlayMoneyAnswer.Declined : answer;
    }

    /// <summary>Whether the price of an order that was written down was taken, too; a crash may have come between.</summary>
    public bool HasPaid(string order) => Purse?.HasPaid(order) != false;
}

/// <param name="Price">The price in dollars.</param>
/// <param name="Days">How long a subscription lasts; 0 for what is bought for good.</param>
public sealed record PlayMoneyProduct(string Name, decimal Price, int Days = 0)
{
    public string PriceText => string.Create(CultureInfo.InvariantCulture, $"Play ${Price}");
}
