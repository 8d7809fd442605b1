using Taloran.Shared.Game.Networking;

namespace Taloran.Sample.Game;

/// <summary>The types of messages that sandboxes exchange to set up a battle.</summary>
public static class ExtendedMessages
{
    /// <summary>A player's deck and team.</summary>
    public const NetworkMessageType RegisterRequest = (NetworkMessageType)150;

    /// <summary>The decks of both teams, the map, and the player's team.</summary>
    public const NetworkMessageType RegisterResponse = (NetworkMessageType)151;
}
