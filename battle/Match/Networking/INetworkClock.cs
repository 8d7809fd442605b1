namespace Taloran.Shared.Game.Networking;

/// <summary>The server's clock, as measured by a client.</summary>
public interface INetworkClock
{
    /// <summary>The newest tick that has been received.</summary>
    int LastReceivedTick { get; }

    /// <summary>
    /// When the server sent the newest tick that has been received. This is an estimate, in seconds of this host's time.
    /// </summary>
    double LastTickTime { get; }

    /// <summary>The average latency in one direction, in milliseconds.</summary>
    float PingAverage { get; }

    /// <summary>The standard deviation of the latency (jitter), in milliseconds.</summary>
    float PingStdDev { get; }

    /// <summary>Returns the round-trip time in milliseconds, or null if it is unknown.</summary>
    Func<int?>? PingEstimator { set; }
}
