using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using Engine.Loop;
using Logging;

namespace Qel.Modules;

/// <summary>An NTP client. Each request goes to the next time server in the list.</summary>
internal sealed class NtpClock(IReadOnlyList<string> servers, int port) : IServerClock
{
    private const int MessageLength = 48, TimeOffset = 40;
    private const byte ClientRequest = 0x23, ModeBits = 7, ServerMode = 4;

    private static readonly DateTime NtpEpoch = new(1900, 1, 1, 0, 0, 0, DateTimeKind.Utc);
    private static readonly TimeSpan Timeout = TimeSpan.FromSeconds(5);

    private int _serverIndex;
    private volatile bool _ready;

    public event Action? OnReady;

    // The field is volatile so that other threads that read true also see the new time.
    public bool Ready => _ready;

    public DateTime ServerTime { get; private set; }

    public async Task Sync()
    {
        _ready = false;
        if (servers.Count == 0)
            return;
        _serverIndex = (_serverIndex + 1) % servers.Count;
        using var timeout = new CancellationTokenSource(Timeout);
        if (await ResolveAddress(servers[_serverIndex], timeout.Token).ConfigureAwait(false) is not { } address)
            return;
        try
        {
            using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
            await socket.ConnectAsync(address, port, timeout.Token).ConfigureAwait(false);
            var message = new byte[MessageLength + 1];
            message[0] = ClientRequest;
            await socket.SendAsync(message.AsMemory(0, MessageLength), timeout.Token).ConfigureAwait(false);
            var length = await socket.ReceiveAsync(message, timeout.Token).ConfigureAwait(false);
            if (Read(message.AsSpan(0, length)) is not { } time)
                return;
            ServerTime = time;
            _ready = true;
            OnReady.Raise();
        }
        catch (Exception error) when (error is SocketException or OperationCanceledException)
        {
            // Ignored: the web service may still respond, and the next request goes to another server.
        }
    }

    private static async Task<IPAddress?> ResolveAddress(string name, CancellationToken token)
    {
        try
        {
            var addresses = await Dns.GetHostAddressesAsync(name, AddressFamily.InterNetwork, token).ConfigureAwait(false);
            if (addresses is [var first, ..])
                return first;
            Log.Current.Write(LogKind.Warning, "No NTP server found!");
        }
        catch (Exception error) when (error is SocketException or OperationCanceledException)
        {
            Log.Current.Write(LogKind.Warning, $"Exception occurred acquiring NTP server: {error.Message}");
        }
        return null;
    }

    /// <summary>Returns the time in a response, or null if the response is invalid or its server does not know the time.</summary>
    internal static DateTime? Read(ReadOnlySpan<byte> response)
    {
        if (response.Length != MessageLength || (response[0] & ModeBits) != ServerMode || response[1] is 0 or > 15)
            return null;
        ulong seconds = BinaryPrimitives.ReadUInt32BigEndian(response[TimeOffset..]);
        ulong fraction = BinaryPrimitives.ReadUInt32BigEndian(response[(TimeOffset + 4)..]);
        if (seconds == 0)
            return null;
        // The counter of seconds restarts at 0 in 2036.
        if (seconds < 1u << 31)
            seconds += 1ul << 32;
        return NtpEpoch.AddMilliseconds(seconds * 1000 + ((fraction * 1000) >> 32));
    }
}
