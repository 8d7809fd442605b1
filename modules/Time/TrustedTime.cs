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
    private static readonly TimeSpan Threshold = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan Notable = TimeSpan.FromSeconds(1);

    private static readonly TimeSpan MaxUnsavedTime = TimeSpan.FromMinutes(10);
    private const double FirstPause = 1, MaxPause = 64;

    // Sanity limits, whatever a server says.
    private static readonly DateTime Earliest = new(2020, 1, 1, 0, 0, 0, DateTimeKind.Utc), Latest = Earliest.AddYears(80);

    private IServerClock[] _clocks = [];
    private TimeSpan _serverOffset;
    private DateTime _bootTime;
    private DateTime _seen;
    private DateTime? _lastValidTime;
    private TimeSpan _drift;
    private bool _waiting;
    private double _pause = FirstPause;
    private double _nextSync;

    /// <summary>Raised when trust has been won or lost, with what is so now.</summary>
    public static event Action<bool>? OnValidationChanged
    {
        add => Own.Changed += value;
        remove => Own.Changed -= value;
    }

    /// <summary>The time now; where no time is kept, that of the machine.</summary>
    public static DateTime UtcNow => Instance?.GetUtcNow() ?? (EngineHost.Current?.Settings.Clock ?? TimeProvider.System).GetUtcNow().UtcDateTime;

    /// <summary>Whether the time comes from a server and moves on.</summary>
    public static bool Validated => Instance is { Trusted: true };

    public static bool Invalid => !Validated;

    /// <summary>The clock that is asked over HTTP.</summary>
    public static IServerClock? HttpClock => Instance?._clocks[1];

    /// <summary>The clock that is asked over NTP.</summary>
    public static IServerClock? NtpClock => Instance?._clocks[0];

    private static State Own => EngineHost.Current!.Service<State>();

    /// <summary>The names under which the machine remembers the offset, the last trusted time and the time of its own start.</summary>
    private protected abstract (string Offset, string Time, string Boot) Keys { get; }

    private bool Trusted
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Own.Changed.Raise(value);
        }
    }

    /// <summary>The clock that has answered the latest question with a time that can be, if any has.</summary>
    private IServerClock? Answer => Array.Find(_clocks, static clock => clock.Ready && clock.ServerTime > Earliest && clock.ServerTime < Latest);

    private DateTime MachineTime => Host.Settings.Clock.GetUtcNow().UtcDateTime;

    private DateTime LastValidTime
    {
        get => _lastValidTime ??= ReadTime(Keys.Time, "O") ?? MachineTime;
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
        if (HasMachineMoved() || !TimeSpan.TryParse(Host.Preferences.Get(Keys.Offset), CultureInfo.InvariantCulture, out _serverOffset))
            return;
        Trusted = true;
        SaveLastValidTime();
        _seen = LastValidTime;
    }

    /// <summary>Asks the servers for the time again, as their own clocks may have been set right since.</summary>
    /// <param name="done">Called in a later frame, when they have told it or none could.</param>
    public static void Renew(Action done)
    {
        if (Instance is { } own)
            own.Host.Post(() => own.AskAgain(done).Detach());
        else
            done();
    }

    protected override void OnStarted() => Sync().Detach();

    protected override void OnFrame()
    {
        if (_waiting && Answer is { } clock)
            Trust(clock.ServerTime);
        else if ((_waiting || !Trusted) && Host.RealTime >= _nextSync)
            Sync().Detach();
        if (!Trusted)
            return;
        _seen = GetUtcNow();
        if (_seen - LastValidTime > MaxUnsavedTime)
            SaveLastValidTime();
    }

    protected override void OnPaused(bool pausing)
    {
        if (!pausing && !Trusted)
            Sync().Detach();
        SaveLastValidTime();
        if (pausing)
            Host.Preferences.Save();
    }

    private protected virtual IReadOnlyList<string> ChooseServers(ModuleSettings settings) => settings.TimeServers;

    private DateTime GetUtcNow()
    {
        // Checked on every read: a desktop's clock can change at any moment, and no answer may then be wrong.
        if (Trusted && HasClockJumped() && HasMachineMoved())
        {
            LastValidTime = _seen;
            Trusted = false;
            Sync().Detach();
        }
        return Trusted ? MachineTime + _serverOffset : LastValidTime;
    }

    private void Trust(DateTime serverTime)
    {
        _waiting = false;
        _pause = FirstPause;
        _serverOffset = serverTime - MachineTime;
        _bootTime = BootTime();
        _seen = serverTime;
        Trusted = true;
        Host.Preferences.Set(Keys.Boot, _bootTime.ToString("G", CultureInfo.InvariantCulture));
        Host.Preferences.Set(Keys.Offset, _serverOffset.ToString("c", CultureInfo.InvariantCulture));
        SaveLastValidTime();
        Host.Preferences.Save();
    }

    /// <summary>Asks all servers for the time, with growing pauses while none answers.</summary>
    private Task Sync()
    {
        _waiting = true;
        _nextSync = Host.RealTime + _pause;
        _pause = Math.Min(_pause * 2, MaxPause);
        return Task.WhenAll(_clocks.Select(static clock => clock.Sync()));
    }

    private async Task AskAgain(Action done)
    {
        _pause = FirstPause;
        var asked = Sync();
        await Host.Until(() => !_waiting || (asked.IsCompleted && Answer == null));
        done();
    }

    private void SaveLastValidTime()
    {
        if (Trusted)
            LastValidTime = GetUtcNow();
    }

    /// <summary>Whether the clock has left its even pace: it was set, or the machine slept. This is cheap enough to ask always.</summary>
    private bool HasClockJumped()
    {
        var clock = Host.Settings.Clock;
        var drift = clock.GetUtcNow() - DateTimeOffset.UnixEpoch - clock.GetElapsedTime(0, clock.GetTimestamp());
        if ((drift - _drift).Duration() < Notable)
            return false;
        _drift = drift;
        return true;
    }

    /// <summary>Whether the machine seems to have started at another time: its clock was set, or it started anew.</summary>
    private bool HasMachineMoved() => (BootTime() - _bootTime).Duration() >= Threshold;

    private DateTime BootTime() => Device.Uptime.BootTime(Host.Settings.Clock).UtcDateTime;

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
