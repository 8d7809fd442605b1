using System.Net;
using System.Net.Sockets;

namespace Engine.Services;

/// <summary>
/// Happy eyeballs: connects to the first address of a machine that answers. Its name may still have that of a cable that was
/// pulled, or that of a bridge to containers, and what is sent there can vanish without a word.
/// </summary>
public static class HappyEyeballs
{
    // For how long an address is alone before the next one is tried beside it.
    private static readonly TimeSpan HeadStart = TimeSpan.FromMilliseconds(250);

    public static async Task<Socket> Connect(EndPoint machine, CancellationToken token)
    {
        if (machine is not DnsEndPoint { Host: var name, Port: var port })
            return await Connect([(IPEndPoint)machine], token).ConfigureAwait(false);
        var addresses = await Dns.GetHostAddressesAsync(name, token).ConfigureAwait(false);
        // IPv4 first, as the game's servers listen, while many machines put their IPv6 address first.
        return await Connect([.. addresses.OrderBy(static address => address.AddressFamily).Select(address => new IPEndPoint(address, port))], token).ConfigureAwait(false);
    }

    public static async Task<Socket> Connect(IPEndPoint[] addresses, CancellationToken token)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(token);
        Task<Socket>[] calls = [.. addresses.Select((address, place) => Call(address, place * HeadStart, end.Token))];
        // When none answers, the first one tells why.
        var first = await Task.WhenEach(calls).FirstOrDefaultAsync(static call => call.IsCompletedSuccessfully, CancellationToken.None).ConfigureAwait(false) ?? calls[0];
        await end.CancelAsync().ConfigureAwait(false);
        await ((Task)Task.WhenAll(calls)).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        // Two can answer at once, and no server should wait for somebody who never speaks.
        foreach (var other in calls.Where(call => call != first && call.IsCompletedSuccessfully))
            (await other.ConfigureAwait(false)).Dispose();
        return await first.ConfigureAwait(false);
    }

    private static async Task<Socket> Call(IPEndPoint address, TimeSpan delay, CancellationToken token)
    {
        await Task.Delay(delay, token).ConfigureAwait(false);
        var socket = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await socket.ConnectAsync(address, token).ConfigureAwait(false);
            return socket;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }
}
