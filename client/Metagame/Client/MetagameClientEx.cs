using Google.Protobuf;

namespace Taloran.Client.Metagame.Client;

public static class MetagameClientEx
{
    /// <summary>A message as JSON for the log, whatever it holds.</summary>
    public static string ProtoToString(this IMessage? message)
    {
        try
        {
            return message == null ? "[null]" : JsonFormatter.Default.Format(message);
        }
        catch (Exception error) when (error is InvalidOperationException or ArgumentException)
        {
            return "[error]";
        }
    }
}
