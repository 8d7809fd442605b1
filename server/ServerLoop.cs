using System.Diagnostics;
using Engine;

namespace Taloran.Server;

/// <summary>Lets the time of hosts without a window pass, of one as well as of hundreds.</summary>
public sealed class ServerLoop
{
    // A thread that is woken for each host alone spends much of its time on waking.
    private const int MostTogether = 50;

    private static readonly TimeSpan Frame = TimeSpan.FromSeconds(1 / 30.0);

    private readonly Lock _lock = new();
    private readonly List<List<Entry>> _groups = [];

    /// <summary>Runs a host at the pace of the clock until its program has ended.</summary>
    public Task Run(EngineHost host)
    {
        var entry = new Entry(host);
        lock (_lock)
        {
            var group = _groups.Find(static group => group.Count < MostTogether);
            if (group == null)
            {
                _groups.Add(group = []);
                Task.Run(() => Run(group));
            }
            group.Add(entry);
        }
        return entry.Ended.Task;
    }

    private async Task Run(List<Entry> group)
    {
        Entry[] entries;
        while ((entries = Sort(group)).Length > 0)
        {
            var start = Stopwatch.GetTimestamp();
            foreach (var entry in entries)
                entry.Advance();
            var left = Frame - Stopwatch.GetElapsedTime(start);
            if (left > TimeSpan.Zero)
                await Task.Delay(left).ConfigureAwait(false);
        }
    }

    /// <summary>Lets those go whose program has ended; a group without anybody is over.</summary>
    private Entry[] Sort(List<Entry> group)
    {
        lock (_lock)
        {
            group.RemoveAll(static entry => entry.Host.Application.Ended && entry.Ended.TrySetResult());
            if (group.Count == 0)
                _groups.Remove(group);
            return [.. group];
        }
    }

    private sealed class Entry(EngineHost host)
    {
        private long _last = Stopwatch.GetTimestamp();

        public EngineHost Host => host;

        public TaskCompletionSource Ended { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);

        public void Advance()
        {
            var now = Stopwatch.GetTimestamp();
            host.Advance(Stopwatch.GetElapsedTime(_last, now).TotalSeconds);
            _last = now;
        }
    }
}
