using System.Text;
using Engine.Services;

namespace Qel.Modules.Networking;

/// <summary>The result of one attempt at a request.</summary>
public readonly record struct WebAttempt(WebResponse Response)
{
    private const int NotImplemented = 501;

    public bool IsTimeout => Response.Error == "Request timeout";

    public bool IsError => Response.Error != null;

    public string? ErrorMessage => Response switch
    {
        { Error: null } => null,
        { Status: 0 } => "ConnectionError",
        _ => "ProtocolError",
    };

    /// <summary>
    /// Whether to retry the request after an error. Timeouts and requests that the server rejected or does not support are not retried.
    /// </summary>
    public bool IsWorthRetrying => IsError && !IsTimeout && Response.Status is not ((>= 400 and <= 499) or NotImplemented);

    /// <summary>Returns the response for the caller, even if its body cannot be parsed.</summary>
    public PlatformNetworkResponse<T> Read<T>(Func<string, T?> parse)
    {
        var response = new PlatformNetworkResponse<T>
        {
            RawData = Response.Body,
            StatusCode = IsTimeout ? PlatformNetworkResponse<T>.Timeout : Response.Status,
            Error = ErrorMessage,
        };
        try
        {
            return response with { Data = parse(Encoding.UTF8.GetString(Response.Body)) };
        }
        catch (Exception error)
        {
            return response with { DeserializationException = error };
        }
    }
}
