using Engine.Loop;
using Google.Protobuf;

namespace Orvalis.Platform.Economy;

internal static class EconomyEvents
{
    /// <summary>Reports an event to analytics. Errors are only logged.</summary>
    public static void Report(this OrvalisPlatform platform, Func<IMessage> describe) =>
        platform.Threading.Dispatch(() => platform.Analytics!.SendEvent(describe())).Detach();
}
