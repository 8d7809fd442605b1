using System.Text;
using Engine.Services;

namespace Qel.Modules.Networking;

/// <summary>How one attempt at a request ended.</summary>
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

    /// <summary>Whether the other side failed, so that it may do better next time; a refusal stays one, and what it does not offer it will not in a minute.</summary>
    public bool IsWorthRetrying => IsError && !IsTimeout && Response.Status is not ((>= 400 and <= 499) or NotImplemented);

    /// <summary>The response for the caller, also when the answer cannot be parsed.</summary>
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
