using Engine.Services;

namespace Orvalis.Platform.Networking;

/// <summary>How one attempt at a request ended.</summary>
internal readonly record struct WebAttempt(WebResponse Response)
{
    public bool IsTimeout => Response.Error == "Request timeout";

    public bool IsError => Response.Error != null;

    public string? ErrorMessage => Response switch
    {
        { Error: null } => null,
        { Status: 0 } => "ConnectionError",
        _ => "ProtocolError",
    };

    /// <summary>Whether the other side failed, so that it may do better next time; a refusal stays one.</summary>
    public bool IsWorthRetrying => IsError && !IsTimeout && Response.Status is < 400 or > 499;
}
