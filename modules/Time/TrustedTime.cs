using System.Globalization;
using Engine;
using Engine.Loop;

namespace Qel.Modules;

/// <summary>
/// A tamper-proof time of day. It comes from a server, and the device's clock only measures how much time has passed since. If someone
/// changes the device's clock, the time stands still until a server responds.
/// </summary>
/// <typeparam name="T">Each type has its own time.</typeparam>
public abstract class TrustedTime<T> : AutoCreateManager<T> where T : TrustedTime<T>, new()
{
    // The clock is trusted until the calculated boot time (clock minus uptime) has changed by this much. Small corrections
    // are normal.
    private static readonly TimeSpan MaxBootTimeDifference = TimeSpan.FromSeconds(10);
    // While the game runs, the boot time is only checked when the clock has shifted by this much relative to the uptime.
    private static readonly TimeSpan MinJump = TimeSpan.FromSeconds(1);

    private static readonly TimeSpan MaxUnsavedTime = TimeSpan.FromMinutes(10);
    private const double MinRetryDelay = 1, MaxRetryDelay = 64;

    // Times from servers must be in this range.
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

    /// <summary>Raised when the time becomes trusted or loses that status, with the new status.</summary>
    public static event Action<bool>? OnValidationChanged
    {
        add => HostState.Changed += value;
        remove => HostState.Changed -= value;
    }

    /// <summary>The current time. If this class has no instance, the time of the device.</summary>
    public static DateTime UtcNow => Instance?.GetUtcNow() ?? (EngineHost.Current?.Settings.Clock ?? TimeProvider.System).GetUtcNow().UtcDateTime;

    /// <summary>Whether the time is based on a server's time. If not, it stands still.</summary>
    public static bool Validated => Instance is { IsTrusted: true };

    public static bool Invalid => !Validated;

    public static IServerClock? HttpClock => Instance?._clocks[1];

    public static IServerClock? NtpClock => Instance?._clocks[0];

    private static State HostState => EngineHost.Current!.Service<State>();

    /// <summary>The keys under which the offset, the last trusted time and the boot time are stored on the device.</summary>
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

    /// <summary>The clock whose latest request was answered with a plausible time, or null.</summary>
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

    /// <summary>Requests the time again because the clocks of the servers may have been corrected.</summary>
    /// <param name="done">Called when a server has responded, or when all requests have failed.</param>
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
        // Checked on each read because the clock of a desktop can change at any moment, and the result must still be correct.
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

    /// <summary>Requests the time from both clocks. The delay before the next request grows until one of them responds.</summary>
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

    /// <summary>Returns whether the clock has jumped, for example because it was set. Cheap enough to call on each read.</summary>
    private bool HasClockJumped()
    {
        var clock = Host.Settings.Clock;
        var drift = clock.GetUtcNow() - DateTimeOffset.UnixEpoch - clock.GetElapsedTime(0, clock.GetTimestamp());
        if ((drift - _drift).Duration() < MinJump)
            return false;
        _drift = drift;
        return true;
    }

    /// <summary>Returns whether the device was restarted or its clock was set. Both change the calculated boot time.</summary>
    private bool HasBootTimeChanged() => (GetBootTime() - _bootTime).Duration() >= MaxBootTimeDifference;

    private DateTime GetBootTime() => Device.Uptime.BootTime(Host.Settings.Clock).UtcDateTime;

    private DateTime? ReadTime(string key, string format) =>
        DateTime.TryParseExact(
            Host.Preferences.Get(key),
            format,
            CultureInfo.InvariantCulture,
            DateTimeStyles.AdjustToUniversal | DateTimeStyles.AssumeUniversal,
            out var time)
            ? time
            : null;

    /// <summary>The event handlers. They belong to the host so that they outlive this component.</summary>
    private sealed class State
    {
        public Action<bool>? Changed { get; set; }
    }
}
