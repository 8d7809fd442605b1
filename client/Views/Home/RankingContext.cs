namespace Taloran.Client.Views.Home;

/// <summary>The group in which players are ranked.</summary>
public enum RankingContext
{
    Global = 0,
    Local = 1,
    League = 2,
}
