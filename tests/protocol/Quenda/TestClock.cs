using System.Collections.Concurrent;
using Microsoft.Extensions.Time.Testing;

namespace Taloran.Protocol.Tests.Quenda;

/// <summary>A simulated clock that keeps track of its timers.</summary>
internal sealed class TestClock() : FakeTimeProvider(new DateTimeOffset(2026, 3, 1, 12, 0, 0, TimeSpan.Zero))
{
    private readonly ConcurrentDictionary<Alarm, TimeSpan> _alarms = [];

    /// <summary>The number of timers that have not been disposed.</summary>
    public int Waiting => _alarms.Count;

    /// <summary>Whether there is a timer that was created with the given delay. Tests wait for it before they advance the clock.</summary>
    public bool HasTimer(TimeSpan dueTime) => _alarms.Values.Contains(dueTime);

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var alarm = new Alarm(this, base.CreateTimer(callback, state, dueTime, period));
        _alarms[alarm] = dueTime;
        return alarm;
    }

    private sealed class Alarm(TestClock clock, ITimer timer) : ITimer
    {
        public bool Change(TimeSpan dueTime, TimeSpan period) => timer.Change(dueTime, period);

        public void Dispose()
        {
            timer.Dispose();
            clock._alarms.TryRemove(this, out _);
        }

        public ValueTask DisposeAsync()
        {
            Dispose();
            return ValueTask.CompletedTask;
        }
    }
}
