namespace Taloran.Shared.Game.Model;

/// <summary>The quick messages that players send each other in battle.</summary>
public enum IngameMessage
{
    Hello,
    GoodLuck,
    Thanks,
    Oops,
    GoodGame,
    WellPlayed,
}

public static class IngameMessageExtensions
{
    /// <summary>Returns the text that both players see.</summary>
    public static string Content(this IngameMessage message) => message switch
    {
        IngameMessage.Hello => "Hello!",
        IngameMessage.GoodLuck => "Good Luck!",
        IngameMessage.Thanks => "Thanks",
        IngameMessage.Oops => "Oops",
        IngameMessage.GoodGame => "Good game",
        IngameMessage.WellPlayed => "Well played!",
        _ => "",
    };
}
