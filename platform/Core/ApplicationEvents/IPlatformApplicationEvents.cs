namespace Orvalis.Platform.ApplicationEvents;

/// <summary>Tells when the game leaves the player's sight and comes back; its events come on any thread.</summary>
internal interface IPlatformApplicationEvents
{
    event Action ApplicationEnteredForeground;

    event Action ApplicationEnteredBackground;
}
