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
    /// Shows a dialog with the name of a product and its price, which leaves no doubt that no real money is spent. Without
    /// one nothing can be bought.
    /// </summary>
    public Func<string, string, Task<PlayMoneyAnswer>>? Ask { get; set; }
}
