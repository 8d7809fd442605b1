/*
 * Checks that the game's trusted time follows server time and not the device clock, across bad
 * responses, renewals, lost connections and restarts. TestDevice supplies both sides: Now is the
 * real time, ClockError shifts only what the device reports, and Wait moves time forward frame by
 * frame. Most tests set a responder, read TrustedTime once, let time pass and compare with Now.
 * NtpClock is tested apart from that, against a UDP socket on the local machine.
 */
using System.Buffers.Binary;
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using Engine;
using WebResponse = Engine.Services.WebResponse;

namespace Qel.Modules.Tests;

public sealed class TimeTests : IDisposable
{
    private readonly TestDevice _device = new();

    /// <summary>
    /// Reads inside the context of the current Host, so after Restart it asks the new game's clock.
    /// </summary>
    private DateTime TrustedTime => _device.Evaluate(static () => AppDateTime.UtcNow);

    private bool Validated => _device.Evaluate(static () => AppDateTime.Validated);

    public void Dispose() => _device.Dispose();

    [Theory]
    [InlineData(24)]
    [InlineData(-24)]
    [InlineData(0.01)]
    public void Trusted_time_ignores_changes_to_the_device_clock(double hours)
    {
        _device.RespondWith(_ => CurrentTimeResponse());
        // The game was not started here, so this read is the first use of AppDateTime; the result
        // itself is not needed.
        _ = TrustedTime;
        DateTime? validatedTime = null;
        // The ??= keeps the time seen at the first event, so later events cannot hide a wrong
        // first value.
        _device.Run(() => AppDateTime.OnValidationChanged += isValid => validatedTime ??= AppDateTime.UtcNow);
        _device.Wait(1);
        Assert.Equal(_device.Now, validatedTime!.Value, TimeSpan.FromSeconds(2));
        // Opening lies 1,800 seconds ahead. The waits of 600 and 1,100 stop at 1,700, before it,
        // and the last 101 reach 1,801, just past it.
        var opening = _device.Now.AddMinutes(30);

        _device.Wait(600);
        _device.ClockError = TimeSpan.FromHours(hours);
        Assert.Equal(_device.Now, TrustedTime, TimeSpan.FromSeconds(1));
        _device.Wait(1100);
        Assert.True(TrustedTime < opening);
        _device.Wait(101);

        Assert.True(TrustedTime >= opening);
    }

    [Theory]
    [InlineData("")]
    [InlineData("soon")]
    [InlineData("60")]
    [InlineData("-5")]
    [InlineData("99999999999999999")]
    [InlineData("<html>Sign in to use this network</html>")]
    public void Trusted_time_stands_still_until_a_server_sends_a_valid_time(string response)
    {
        _device.RespondWith(_ => TestDevice.TextResponse(response));
        var first = TrustedTime;
        _device.Wait(50);
        Assert.Equal((first, false), (TrustedTime, Validated));

        _device.RespondWith(_ => CurrentTimeResponse());
        // Must outlast the pause between attempts that has built up during the failed ones.
        _device.Wait(70);
        Assert.Equal(_device.Now, TrustedTime, TimeSpan.FromSeconds(1));
    }

    [Fact]
    public void Wrong_trusted_time_is_corrected_in_the_background_after_a_renewal()
    {
        // One hour ahead is still a plausible time, so it is accepted; only a later response can
        // correct it.
        _device.RespondWith(_ => TestDevice.TextResponse($"{_device.Now.AddHours(1).ToEpoch()}"));
        _ = TrustedTime;
        _device.Wait(1);
        Assert.Equal(_device.Now.AddHours(1), TrustedTime, TimeSpan.FromSeconds(2));

        // The renewal ends even if no server responds with a time.
        _device.RespondWith(_ => TestDevice.TextResponse(""));
        var done = 0;
        _device.Evaluate(() =>
        {
            AppDateTime.Renew(() => done++);
            return 0;
        });
        // Frames of 0.1 give the renewal five steps within the half second; the default frame
        // would give it one.
        _device.Wait(0.5, frame: 0.1);
        Assert.Equal(1, done);
        _device.RespondWith(_ => CurrentTimeResponse());
        _device.Wait(5);

        // The count is still 1: the later correction in the background must not call the callback
        // again.
        Assert.Equal((1, true), (done, Validated));
        Assert.Equal(_device.Now, TrustedTime, TimeSpan.FromSeconds(2));
    }

    [Fact]
    public void Time_requests_become_less_frequent_if_no_server_responds()
    {
        var first = TrustedTime;
        _device.Wait(600);
        Assert.Equal(first, TrustedTime);
        // Over 600 seconds, 10 to 17 requests mean one every 35 to 60 seconds on average.
        Assert.InRange(_device.Requests.Count, 10, 17);
    }

    [Fact]
    public void Time_server_that_never_responds_does_not_block_later_requests()
    {
        // This task never completes and TestDevice does not enforce the timeout of a request, so
        // the caller itself has to get past it.
        _device.Responder = _ => new TaskCompletionSource<WebResponse>().Task;
        _ = TrustedTime;
        _device.Wait(10);
        Assert.All(_device.Requests, r => Assert.InRange(r.Timeout.TotalSeconds, 1, 5));

        _device.RespondWith(_ => CurrentTimeResponse());
        _device.Wait(10);
        Assert.True(Validated);
    }

    [Theory]
    [InlineData(9.9, true)]
    [InlineData(10, false)]
    [InlineData(3600, false)]
    public void Time_stays_trusted_after_a_restart_unless_the_device_clock_changes(double seconds, bool trusted)
    {
        _device.ClockError = TimeSpan.FromDays(-3);
        _device.RespondWith(_ => CurrentTimeResponse());
        _ = TrustedTime;
        _device.Wait(2);
        var last = TrustedTime;

        _device.Responder = null;
        // The error grows from minus three days by the given seconds, so only this change counts,
        // not the size of the error. GetTimestamp ignores ClockError, so the two clocks now
        // disagree by that amount.
        _device.ClockError += TimeSpan.FromSeconds(seconds);
        _device.Restart(TimeSpan.FromHours(1));

        // Below 10 seconds the shift is tolerated and carried into the result: one hour plus 9.9
        // seconds. From 10 on, time stands at the last known value, as no server can be reached.
        Assert.Equal(trusted ? last.AddHours(1).AddSeconds(seconds) : last, TrustedTime, TimeSpan.FromSeconds(0.1));
        Assert.Equal(trusted, Validated);
    }

    /// <summary>
    /// NTP counts seconds from 1900 in 32 bits, which wrap on 2036-02-07 at 06:28:16; 704 seconds
    /// later is 06:40:00. The rejected rows have a zero timestamp, a short packet, the client mode
    /// 0x23 instead of the server mode 0x24, and stratum 0.
    /// </summary>
    [Theory]
    [InlineData(48, 0x24, 1, 3_900_000_000, "2023-08-02T21:20:00.5")]
    [InlineData(48, 0x24, 1, 704, "2036-02-07T06:40:00.5")]
    [InlineData(48, 0x24, 1, 0, null)]
    [InlineData(12, 0x24, 1, 3_900_000_000, null)]
    [InlineData(48, 0x23, 1, 3_900_000_000, null)]
    [InlineData(48, 0x24, 0, 3_900_000_000, null)]
    public async Task NTP_clock_only_accepts_valid_responses(int length, byte mode, byte stratum, uint seconds, string? expected)
    {
        using var server = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        // Names under .invalid do not resolve, so the clock has to move on to the second server.
        // Both share the port the system picked for the socket.
        var clock = new NtpClock(["nobody.invalid", "127.0.0.1"], ((IPEndPoint)server.Client.LocalEndPoint!).Port);
        // Not awaited yet, because it can only finish once the code below has answered.
        var sync = clock.Sync();
        var request = await server.ReceiveAsync();
        Assert.Equal((48, 0x23), (request.Buffer.Length, request.Buffer[0]));

        var response = new byte[48];
        (response[0], response[1]) = (mode, stratum);
        BinaryPrimitives.WriteUInt32BigEndian(response.AsSpan(40), seconds);
        // The fraction counts in units of 1/2^32 second, so 2^31 is the half second in the
        // expected times.
        BinaryPrimitives.WriteUInt32BigEndian(response.AsSpan(44), 1u << 31);
        await server.SendAsync(response.AsMemory(0, length), request.RemoteEndPoint);
        await sync;

        Assert.Equal(expected != null, clock.Ready);
        if (expected != null)
            Assert.Equal(DateTime.Parse(expected, CultureInfo.InvariantCulture), clock.ServerTime);
    }

    [Fact]
    public void Each_running_game_has_exactly_one_trusted_clock()
    {
        using var _ = _device.Host.Enter();
        var (first, second) = (AppDateTime.Instance, new AppDateTime());

        Assert.Equal("Duplicated manager", Assert.Throws<InvalidOperationException>(() => _device.Host.Create("Second").Add(second)).Message);
        Assert.False(second.Running);
        Assert.Same(first, AppDateTime.Instance);

        // Both games run in one process, so the instance must belong to the entered host and not
        // to the process.
        using var other = new EngineHost(new HostSettings { Web = _device });
        using (other.Enter())
            Assert.NotSame(first, AppDateTime.Instance);
    }

    /// <summary>
    /// Reads Now at the call, so responders call it inside their lambda; a stored response would go
    /// stale as time passes.
    /// </summary>
    private WebResponse CurrentTimeResponse() => TestDevice.TextResponse(_device.Now.ToEpoch().ToString(CultureInfo.InvariantCulture));
}
