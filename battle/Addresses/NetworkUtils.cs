using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Taloran.Shared.Util;

public static class NetworkUtils
{
    /// <summary>The IPv4 address of this machine in its wired or wireless network, or "localhost".</summary>
    public static string LocalAddress => NetworkInterface.GetAllNetworkInterfaces()
        .Where(static card => card.NetworkInterfaceType is NetworkInterfaceType.Wireless80211 or NetworkInterfaceType.Ethernet)
        .SelectMany(static card => card.GetIPProperties().UnicastAddresses)
        .FirstOrDefault(static address => address.Address.AddressFamily == AddressFamily.InterNetwork)
        ?.Address.ToString() ?? "localhost";

    /// <summary>
    /// Exponential backoff with jitter: about twice as long each time, up to a cap, and never the same for all who
    /// lost their connection at once.
    /// </summary>
    /// <param name="retry">The number of the attempt, from 1.</param>
    /// <param name="cap">The longest wait, at least 2, in the unit of the result.</param>
    public static int CalculateRetryBackoff(int retry, int cap)
    {
        var half = (int)Math.Min(Math.Pow(2, retry), cap) / 2;
        return half + Random.Shared.Next(half);
    }
}
