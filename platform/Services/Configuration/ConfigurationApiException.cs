/*
 * Turns the body of a failed configuration request into an exception that describes itself fully
 * when logged. Read takes the message, code and details from the JSON, or falls back to the error
 * text of its caller. The code and details are not exposed as properties and only appear in the
 * text from ToString.
 */
using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Orvalis.Platform.Configuration;

/// <summary>An error response from the configuration service, in the format of google.rpc.Status.</summary>
internal sealed class ConfigurationApiException(string message, int code, IReadOnlyList<JObject> details, Exception? inner = null) : Exception(message, inner)
{
    /// <summary>
    /// Also the index of its name in StatusCodes.
    /// </summary>
    private const int Unknown = 2;

    /// <summary>
    /// The numeric code is the index, so the order must not change: code 5 gives NotFound.
    /// </summary>
    private static readonly string[] StatusCodes =
    [
        "Ok", "Cancelled", "Unknown", "InvalidArgument", "DeadlineExceeded", "NotFound", "AlreadyExists", "PermissionDenied",
        "ResourceExhausted", "FailedPrecondition", "Aborted", "OutOfRange", "Unimplemented", "Internal", "Unavailable", "DataLoss", "Unauthenticated",
    ];

    /// <summary>Parses the body of an error response. If that fails, creates an exception with the given error instead.</summary>
    public static ConfigurationApiException Read(byte[] body, string error)
    {
        // Text that is not JSON raises a JsonException, while a field of the wrong kind fails in
        // its cast: a code of "abc" raises a FormatException.
        try
        {
            var status = JObject.Parse(Encoding.UTF8.GetString(body));
            // Each field has its own fallback: the body {} gives the caller's error text, code 2
            // and no details. Details that are not objects are dropped.
            return new ConfigurationApiException(
                (string?)status["message"] ?? error,
                (int?)status["code"] ?? Unknown,
                [.. (status["details"] as JArray ?? []).OfType<JObject>()]);
        }
        catch (Exception unreadable) when (unreadable is JsonException or FormatException or OverflowException or ArgumentException)
        {
            // Keeps the caller's error text as a detail, since the message below is a general one.
            var about = new JObject
            {
                ["@type"] = "type.googleapis.com/google.rpc.ResourceInfo",
                ["resourceType"] = "configuration",
                ["resourceName"] = "configuration",
                ["owner"] = "ConfigurationManager",
                ["description"] = error,
            };
            return new ConfigurationApiException("Failed to parse Configuration error response", Unknown, [about], unreadable);
        }
    }

    public override string ToString()
    {
        // A code outside the table is shown as a number, so 99 appears as "99 (99)".
        var name = code >= 0 && code < StatusCodes.Length ? StatusCodes[code] : code.ToString();
        return $"ConfigurationApiException: {Message}. Code={name} ({code})"
            + (InnerException == null ? "" : $"\nCaused by {InnerException.Message}")
            + string.Concat(details.Select(static detail => $"\n{detail.ToString(Formatting.None)}"));
    }
}
