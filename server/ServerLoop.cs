using System.Diagnostics;
using Engine;

namespace Taloran.Server;

/// <summary>Runs hundreds of hosts without a window on a few threads.</summary>
public sealed class ServerLoop
{
    // With ten steps per second, this makes 30 frames per second. Battles only change in steps, and the frames between them only serve the
    // connections.
    private const int FramesPerStep = 3;

    private const int MaxHostsPerThread = 50;

    // The minimum time that a thread sleeps, so that it can serve several hosts each time it wakes up.
    private const int MinSleepMilliseconds = 4;

    private readonly Lock _lock = new();
    private readonly List<Group> _groups = [];
    private int _count;

    /// <summary>Runs a host in real time until its application quits.</summary>
    public Task Run(EngineHost host)
    {
        lock (_lock)
        {
            // Golden-ratio sequence: spreads any number of hosts that start together evenly over the length of a step.
            var entry = new Entry(host, _count++ * 0.618034 % 1);
            if (_groups.Find(static group => group.Entries.Length < MaxHostsPerThread) is { } available)
            {
                available.Entries = [.. available.Entries, entry];
            }
            else
            {
                var group = new Group { Entries = [entry] };
                _groups.Add(group);
                new Thread(() => Run(group)) { IsBackground = true, Name = nameof(ServerLoop) }.Start();
            }
            return entry.Ended.Task;
        }
    }

    private void Run(Group group)
    {
        while (group.Entries is { Length: > 0 } entries)
        {
            var sleepTime = TimeSpan.MaxValue;
            foreach (var entry in entries)
            {
                var timeLeft = entry.Advance();
                if (entry.Ended.Task.IsCompleted)
                    Remove(group, entry);
                else if (timeLeft < sleepTime)
                    sleepTime = timeLeft;
            }
            if (sleepTime < TimeSpan.MaxValue)
                Thread.Sleep(Math.Max(MinSleepMilliseconds, (int)Math.Ceiling(sleepTime.TotalMilliseconds)));
        }
    }

    private void Remove(Group group, Entry entry)
    {
        lock (_lock)
        {
            group.Entries = [.. group.Entries.Where(other => other != entry)];
            if (group.Entries.Length == 0)
                _groups.Remove(group);
        }
    }

    /// <summary>The hosts that share a thread.</summary>
    private sealed class Group
    {
        private volatile Entry[] _entries = [];

        public Entry[] Entries { get => _entries; set => _entries = value; }
    }

    /// <summary>A host and its schedule. After a delay, the next frames are still due at their original times.</summary>
    private sealed class Entry
    {
        private readonly EngineHost _host;
        private readonly double _frame;
        private readonly long _start;
        private long _frames;

        /// <param name="phase">The delay before the host starts, as a fraction of a step.</param>
        public Entry(EngineHost host, double phase)
        {
            _host = host;
            _frame = host.StepLength / FramesPerStep;
            _start = Stopwatch.GetTimestamp() + (long)(phase * host.StepLength * Stopwatch.Frequency);
        }

        public TaskCompletionSource Ended { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);

        /// <summary>If a frame is due, advances the host by the time that has passed. Returns the time until the next frame.</summary>
        public TimeSpan Advance()
        {
            var due = (long)Math.Floor(Stopwatch.GetElapsedTime(_start).TotalSeconds / _frame);
            if (due > _frames)
            {
                Advance(due - _frames);
                _frames = due;
            }
            return TimeSpan.FromSeconds((_frames + 1) * _frame) - Stopwatch.GetElapsedTime(_start);
        }

        private void Advance(long frames)
        {
            try
            {
                _host.Advance(frames * _frame);
                if (_host.Application.Ended)
                    Ended.TrySetResult();
            }
            catch (Exception error)
            {
                // Error isolation: an error that a host cannot handle must not stop the others.
                Ended.TrySetException(error);
            }
        }
    }
}
