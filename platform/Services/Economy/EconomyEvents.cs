using Engine.Loop;
using Google.Protobuf;

namespace Orvalis.Platform.Economy;

internal static class EconomyEvents
{
    /// <summary>Tells statistics what happened; no purchase may fail over that.</summary>
    public static void Report(this OrvalisPlatform platform, IMessage message) => platform.Threading.Dispatch(() => platform.Analytics!.SendEvent(message)).Detach();
}
