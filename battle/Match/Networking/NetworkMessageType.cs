namespace Taloran.Shared.Game.Networking;

/// <summary>The message types of the protocol. Programs can cast other numbers to this type to define their own messages.</summary>
public enum NetworkMessageType : ushort
{
    /// <summary>Reports an error to the other end. Servers send it when they reject a player.</summary>
    Error = 34,
    Start = 200,
    Timeout = 201,
    Join = 202,
    End = 203,
    ActionCheat = 205,
    ActionCanceled = 210,
    ActionConfirmed = 211,
    ActionBuild = 215,
    ActionMove = 216,
    ActionTierUpgrade = 217,
    ActionRally = 218,
    ActionGiveUp = 219,
    ActionLevelUpgrade = 220,
    ActionCancelRally = 221,
    ActionSendMessage = 222,
}
