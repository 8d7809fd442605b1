namespace Taloran.Shared.Game.Networking;

/// <summary>What a player knows of the server's time.</summary>
public interface INetworkClock
{
    /// <summary>The newest tick that has arrived.</summary>
    int LastReceivedTick { get; }

    /// <summary>When the server sent it, in seconds of the host's fixed steps.</summary>
    double LastTickTime { get; }

    /// <summary>The mean latency in milliseconds, one way.</summary>
    float PingAverage { get; }

    /// <summary>The standard deviation of the latency (jitter).</summary>
    float PingStdDev { get; }

    /// <summary>Measures the round-trip time in milliseconds.</summary>
    Func<int?>? PingEstimator { set; }
}
