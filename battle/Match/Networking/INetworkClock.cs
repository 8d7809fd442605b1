namespace Taloran.Shared.Game.Networking;

/// <summary>What a player knows of the server's time.</summary>
public interface INetworkClock
{
    /// <summary>The newest tick that has arrived.</summary>
    int LastReceivedTick { get; }

    /// <summary>When it arrived, in seconds of the host's fixed steps.</summary>
    double LastTickTime { get; }

    /// <summary>The milliseconds that a message takes one way.</summary>
    float PingAverage { get; }

    /// <summary>How far they spread.</summary>
    float PingStdDev { get; }

    /// <summary>Measures the milliseconds to the server and back.</summary>
    Func<int?>? PingEstimator { set; }
}
