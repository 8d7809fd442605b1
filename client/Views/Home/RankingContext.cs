namespace Taloran.Client.Views.Home;

/// <summary>Among whom players are ranked.</summary>
public enum RankingContext
{
    Global = 0,
    Local = 1,
    League = 2,
}
