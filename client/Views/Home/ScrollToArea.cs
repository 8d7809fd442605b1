namespace Taloran.Client.Views.Home;

/// <summary>The parts of the store, from top to bottom.</summary>
public enum ScrollToArea
{
    None = 0,
    SpecialOffers = 1,
    PiggyBank = 2,
    Offers = 3,
    DailyDeals = 4,
    Chests = 5,
    Soft = 6,
    Hard = 7,
}

/// <summary>The store's page. Other screens can open it at one of its sections.</summary>
public interface IStorePage
{
    void ScrollTo(ScrollToArea area);
}
