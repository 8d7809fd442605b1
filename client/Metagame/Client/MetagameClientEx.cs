/*
 * Formats a message as JSON and then masks its tokens, with fixed placeholders for null or a
 * failed format.
 */
using System.Text.RegularExpressions;
using Google.Protobuf;

namespace Taloran.Client.Metagame.Client;

public static partial class MetagameClientEx
{
    /// <summary>Returns a message as JSON for the log, without the tokens in it.</summary>
    public static string ProtoToString(this IMessage? message)
    {
        try
        {
            return message == null ? "[null]" : Secrets.Replace(JsonFormatter.Default.Format(message), "$1\"***\"");
        }
        catch (Exception error) when (error is InvalidOperationException or ArgumentException)
        {
            return "[error]";
        }
    }

    /// <summary>
    /// Matches the key token or one ending in Token, and steps over escaped quotes in its value:
    /// "accessToken": "a\"b" becomes "accessToken": "***".
    /// </summary>
    [GeneratedRegex("(\"(?:\\w*T|t)oken\": )\"(?:[^\"\\\\]|\\\\.)*\"")]
    private static partial Regex Secrets { get; }
}
