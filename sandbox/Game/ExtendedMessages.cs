using Taloran.Shared.Game.Networking;

namespace Taloran.Sample.Game;

/// <summary>The numbers of the messages by which sandboxes find together.</summary>
public static class ExtendedMessages
{
    /// <summary>A player's deck and side.</summary>
    public const NetworkMessageType RegisterRequest = (NetworkMessageType)150;

    /// <summary>What the player will play.</summary>
    public const NetworkMessageType RegisterResponse = (NetworkMessageType)151;
}
