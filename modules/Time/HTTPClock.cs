using System.Globalization;
using System.Text;
using Engine;
using Engine.Loop;
using Engine.Services;
using Logging;

namespace Qel.Modules;

/// <summary>A clock on a server.</summary>
public interface IServerClock
{
    /// <summary>Raised on any thread when a server has sent the time.</summary>
    event Action? OnReady;

    /// <summary>Whether the latest request has been answered with a time.</summary>
    bool Ready { get; }

    /// <summary>The time in the latest valid response. It does not advance.</summary>
    DateTime ServerTime { get; }

    Task Sync();
}

/// <summary>Requests the time from a web service over HTTP.</summary>
internal sealed class HTTPClock(EngineHost host, Uri address) : IServerClock
{
    // Short because the time in a slow response is already outdated.
    private static readonly TimeSpan Timeout = TimeSpan.FromSeconds(5);

    public event Action? OnReady;

    public bool Ready { get; private set; }

    public DateTime ServerTime { get; private set; }

    public async Task Sync()
    {
        Ready = false;
        var response = await host.Web.Send(new WebRequest("GET", address) { Timeout = Timeout });
        var text = Encoding.UTF8.GetString(response.Body);
        if (response.Error != null)
            Warn(response.Error);
        else if (!long.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var seconds)
            || seconds < 0
            || seconds > DateTime.MaxValue.ToEpoch())
            Warn($"failed to parse text to date {text}");
        else
        {
            (ServerTime, Ready) = (DateTimeExtensions.FromEpoch(seconds), true);
            OnReady.Raise();
        }
    }

    private void Warn(string problem) => host.Log.Write(LogKind.Warning, $"Core: error while getting remote clock: {problem}");
}
