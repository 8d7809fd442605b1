using System.Globalization;
using Engine;
using Engine.Loop;

namespace Qel.Modules;

/// <summary>
/// Tamper-proof time of day: a server tells it, and the machine's clock only carries it on, and loses that trust when
/// it is moved. Until a server has answered, time stands still.
/// </summary>
/// <typeparam name="T">Each type keeps a time of its own.</typeparam>
public abstract class TrustedTime<T> : AutoCreateManager<T> where T : TrustedTime<T>, new()
{
    // Tolerance for clock corrections, which take small steps: below the first a clock counts as not moved, below the second it is not even checked.
    private static readonly TimeSpan MaxBootTimeDifference = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan MinJump = TimeSpan.FromSeconds(1);

    private static readonly TimeSpan MaxUnsavedTime = TimeSpan.FromMinutes(10);
    private const double MinRetryDelay = 1, MaxRetryDelay = 64;

    // Sanity limits, whatever a server says.
    private static readonly DateTime Earliest = new(2020, 1, 1, 0, 0, 0, DateTimeKind.Utc), Latest = Earliest.AddYears(80);

    private IServerClock[] _clocks = [];
    private TimeSpan _serverOffset;
    private DateTime _bootTime;
    private DateTime _lastSeenTime;
    private DateTime? _lastValidTime;
    private TimeSpan _drift;
    private bool _isSyncing;
    private double _retryDelay = MinRetryDelay;
    private double _nextSync;

    /// <summary>Raised when trust has been won or lost, with what is so now.</summary>
    public static event Action<bool>? OnValidationChanged
    {
        add => HostState.Changed += value;
        remove => HostState.Changed -= value;
    }

    /// <summary>The time now; where no time is kept, that of the machine.</summary>
    public static DateTime UtcNow => Instance?.GetUtcNow() ?? (EngineHost.Current?.Settings.Clock ?? TimeProvider.System).GetUtcNow().UtcDateTime;

    /// <summary>Whether the time comes from a server and moves on.</summary>
    public static bool Validated => Instance is { IsTrusted: true };

    public static bool Invalid => !Validated;

    /// <summary>The clock that is asked over HTTP.</summary>
    public static IServerClock? HttpClock => Instance?._clocks[1];

    /// <summary>The clock that is asked over NTP.</summary>
    public static IServerClock? NtpClock => Instance?._clocks[0];

    private static State HostState => EngineHost.Current!.Service<State>();

    /// <summary>The names under which the machine remembers the offset, the last trusted time and the time of its own start.</summary>
    private protected abstract (string Offset, string Time, string Boot) Keys { get; }

    private bool IsTrusted
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            HostState.Changed.Raise(value);
        }
    }

    /// <summary>The clock that has answered the latest question with a time that can be, if any has.</summary>
    private IServerClock? AnsweredClock => Array.Find(_clocks, static clock => clock.Ready && clock.ServerTime > Earliest && clock.ServerTime < Latest);

    private DateTime DeviceTime => Host.Settings.Clock.GetUtcNow().UtcDateTime;

    private DateTime LastValidTime
    {
        get => _lastValidTime ??= ReadTime(Keys.Time, "O") ?? DeviceTime;
        set
        {
            _lastValidTime = value;
            Host.Preferences.Set(Keys.Time, value.ToString("O", CultureInfo.InvariantCulture));
        }
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        var settings = Host.Service<ModuleSettings>();
        _clocks = [new Modules.NtpClock(ChooseServers(settings), settings.TimeServerPort), new HTTPClock(Host, settings.TimeService)];
        _bootTime = ReadTime(Keys.Boot, "G") ?? default;
        if (HasBootTimeChanged() || !TimeSpan.TryParse(Host.Preferences.Get(Keys.Offset), CultureInfo.InvariantCulture, out _serverOffset))
            return;
        IsTrusted = true;
        SaveLastValidTime();
        _lastSeenTime = LastValidTime;
    }

    /// <summary>Asks the servers for the time again, as their own clocks may have been set right since.</summary>
    /// <param name="done">Called in a later frame, when they have told it or none could.</param>
    public static void Renew(Action done)
    {
        if (Instance is { } instance)
            instance.Host.Post(() => instance.SyncAgain(done).Detach());
        else
            done();
    }

    protected override void OnStarted() => Sync().Detach();

    protected override void OnFrame()
    {
        if (_isSyncing && AnsweredClock is { } clock)
            AcceptServerTime(clock.ServerTime);
        else if ((_isSyncing || !IsTrusted) && Host.RealTime >= _nextSync)
            Sync().Detach();
        if (!IsTrusted)
            return;
        _lastSeenTime = GetUtcNow();
        if (_lastSeenTime - LastValidTime > MaxUnsavedTime)
            SaveLastValidTime();
    }

    protected override void OnPaused(bool pausing)
    {
        if (!pausing && !IsTrusted)
            Sync().Detach();
        SaveLastValidTime();
        if (pausing)
            Host.Preferences.Save();
    }

    private protected virtual IReadOnlyList<string> ChooseServers(ModuleSettings settings) => settings.TimeServers;

    private DateTime GetUtcNow()
    {
        // Checked on every read: a desktop's clock can change at any moment, and no answer may then be wrong.
        if (IsTrusted && HasClockJumped() && HasBootTimeChanged())
        {
            LastValidTime = _lastSeenTime;
            IsTrusted = false;
            Sync().Detach();
        }
        return IsTrusted ? DeviceTime + _serverOffset : LastValidTime;
    }

    private void AcceptServerTime(DateTime serverTime)
    {
        _isSyncing = false;
        _retryDelay = MinRetryDelay;
        _serverOffset = serverTime - DeviceTime;
        _bootTime = GetBootTime();
        _lastSeenTime = serverTime;
        IsTrusted = true;
        Host.Preferences.Set(Keys.Boot, _bootTime.ToString("G", CultureInfo.InvariantCulture));
        Host.Preferences.Set(Keys.Offset, _serverOffset.ToString("c", CultureInfo.InvariantCulture));
        SaveLastValidTime();
        Host.Preferences.Save();
    }

    /// <summary>Asks all servers for the time, with growing pauses while none answers.</summary>
    private Task Sync()
    {
        _isSyncing = true;
        _nextSync = Host.RealTime + _retryDelay;
        _retryDelay = Math.Min(_retryDelay * 2, MaxRetryDelay);
        return Task.WhenAll(_clocks.Select(static clock => clock.Sync()));
    }

    private async Task SyncAgain(Action done)
    {
        _retryDelay = MinRetryDelay;
        var sync = Sync();
        await Host.Until(() => !_isSyncing || (sync.IsCompleted && AnsweredClock == null));
        done();
    }

    private void SaveLastValidTime()
    {
        if (IsTrusted)
            LastValidTime = GetUtcNow();
    }

    /// <summary>Whether the clock has left its even pace: it was set, or the machine slept. This is cheap enough to ask always.</summary>
    private bool HasClockJumped()
    {
        var clock = Host.Settings.Clock;
        var drift = clock.GetUtcNow() - DateTimeOffset.UnixEpoch - clock.GetElapsedTime(0, clock.GetTimestamp());
        if ((drift - _drift).Duration() < MinJump)
            return false;
        _drift = drift;
        return true;
    }

    /// <summary>Whether the machine seems to have started at another time: its clock was set, or it started anew.</summary>
    private bool HasBootTimeChanged() => (GetBootTime() - _bootTime).Duration() >= MaxBootTimeDifference;

    private DateTime GetBootTime() => Device.Uptime.BootTime(Host.Settings.Clock).UtcDateTime;

    private DateTime? ReadTime(string key, string format) =>
        DateTime.TryParseExact(Host.Preferences.Get(key), format, CultureInfo.InvariantCulture, DateTimeStyles.AdjustToUniversal | DateTimeStyles.AssumeUniversal, out var time)
            ? time
            : null;

    /// <summary>The listeners, which belong to the host and not to the component that may come after them.</summary>
    private sealed class State
    {
        public Action<bool>? Changed { get; set; }
    }
}
