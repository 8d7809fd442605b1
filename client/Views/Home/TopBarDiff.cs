namespace Taloran.Client.Views.Home;

/// <summary>The type of value that a reward or purchase has changed.</summary>
public enum TopBarDiffType
{
    Soft = 0,
    Hard = 1,
    Score = 2,
    Experience = 3,
    CommonCard = 4,
    RareCard = 5,
    EpicCard = 6,
}

/// <summary>A change that has not been shown yet.</summary>
/// <param name="DiffAmount">The change; negative for a loss.</param>
/// <param name="TotalValue">The value after the change; 0 for cards.</param>
public readonly record struct TopBarDiff(int DiffAmount, int TotalValue, TopBarDiffType DiffType);
