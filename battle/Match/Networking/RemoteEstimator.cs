using Engine;
using Taloran.Shared.Game.Networking;

namespace Taloran.Shared.Game.Presentation;

/// <summary>Follows a battle on a server, far enough behind it that the messages arrive in time.</summary>
public sealed class RemoteEstimator(INetworkClock networkClock) : PresentationClock.IEstimator
{
    public int EstimateTick(int minDelay, float tickSize)
    {
        var since = EngineHost.Current!.StepTime - networkClock.LastTickTime;
        var latency = (networkClock.PingAverage + networkClock.PingStdDev) / 1000;
        var estimated = networkClock.LastReceivedTick + (int)Math.Floor((since - latency) / tickSize + 1e-4);
        return Math.Min(networkClock.LastReceivedTick, estimated - minDelay);
    }
}
