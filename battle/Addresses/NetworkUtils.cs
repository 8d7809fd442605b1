using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Taloran.Shared.Util;

public static class NetworkUtils
{
    /// <summary>The first IPv4 address of this computer's wired and wireless network adapters, or "localhost" if there is none.</summary>
    public static string LocalAddress => NetworkInterface.GetAllNetworkInterfaces()
        .Where(static card => card.NetworkInterfaceType is NetworkInterfaceType.Wireless80211 or NetworkInterfaceType.Ethernet)
        .SelectMany(static card => card.GetIPProperties().UnicastAddresses)
        .FirstOrDefault(static address => address.Address.AddressFamily == AddressFamily.InterNetwork)
        ?.Address.ToString() ?? "localhost";

    /// <summary>
    /// Returns the delay before a retry, in seconds: exponential backoff with jitter. The delay roughly doubles with each retry. It is
    /// random so that clients that lost their connection at the same time do not all return together.
    /// </summary>
    /// <param name="retry">The number of the retry, starting at 1.</param>
    /// <param name="cap">The upper limit for the delay. Must be at least 2.</param>
    public static int CalculateRetryBackoff(int retry, int cap)
    {
        var half = (int)Math.Min(Math.Pow(2, retry), cap) / 2;
        return half + Random.Shared.Next(half);
    }
}
