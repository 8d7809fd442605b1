using System.Collections;
using Engine.Scenes;

namespace Engine.Loop;

/// <summary>A routine that runs in parts over several frames; keep it to stop it.</summary>
public sealed class Routine
{
    private readonly int _rests;

    internal Routine(Component owner, IEnumerator steps)
    {
        Owner = owner;
        _rests = owner.Rests;
        Stack.Push(steps);
    }

    public bool Finished { get; internal set; }

    internal Component Owner { get; }

    internal Stack<IEnumerator> Stack { get; } = new();

    internal double Due { get; set; }

    /// <summary>The frame in which it last ran; only the end of that frame may run it again.</summary>
    internal long Frame { get; set; }

    /// <summary>Whether its component has been switched off since it began, if only for a moment.</summary>
    internal bool Abandoned => !Owner.Running || Owner.Rests != _rests;

    internal bool AwaitsEndOfFrame { get; set; }

    public void Stop() => Finished = true;
}

/// <summary>What a routine can yield besides null, which waits for the next frame.</summary>
public abstract record Wait
{
    /// <summary>Goes on at the end of this frame, after drawing.</summary>
    public static readonly Wait EndOfFrame = new EndOfFrameWait();

    /// <summary>Goes on in the first frame after a number of scaled seconds.</summary>
    public static Wait Seconds(float seconds) => new SecondsWait(seconds);

    internal sealed record EndOfFrameWait : Wait;

    internal sealed record SecondsWait(float Duration) : Wait;
}

/// <summary>Continues the routines of a host, each until it ends or its component stops running.</summary>
public sealed class RoutineRunner(EngineHost host)
{
    private readonly List<Routine> _routines = [];

    internal Routine Start(Component owner, IEnumerator steps)
    {
        var routine = new Routine(owner, steps);
        Continue(routine);
        if (!routine.Finished)
            _routines.Add(routine);
        return routine;
    }

    internal void Run() => Run(endOfFrame: false);

    internal void RunEndOfFrame() => Run(endOfFrame: true);

    private void Run(bool endOfFrame)
    {
        var count = _routines.Count;
        for (var i = 0; i < count; i++)
        {
            var routine = _routines[i];
            if (routine.Abandoned)
                routine.Stop();
            if (routine.Finished || routine.AwaitsEndOfFrame != endOfFrame)
                continue;
            if (endOfFrame || (routine.Frame < host.FrameCount && routine.Due <= host.Time + EngineHost.Grace))
                Continue(routine);
        }
        _routines.RemoveAll(static r => r.Finished);
    }

    private void Continue(Routine routine)
    {
        routine.AwaitsEndOfFrame = false;
        routine.Frame = host.FrameCount;
        try
        {
            while (!routine.Finished && routine.Stack.TryPeek(out var steps))
            {
                if (!steps.MoveNext())
                {
                    routine.Stack.Pop();
                    continue;
                }
                switch (steps.Current)
                {
                    case IEnumerator nested:
                        routine.Stack.Push(nested);
                        continue;
                    case Wait.SecondsWait wait:
                        routine.Due = host.Time + wait.Duration;
                        return;
                    case Wait.EndOfFrameWait:
                        routine.AwaitsEndOfFrame = true;
                        return;
                    default:
                        return;
                }
            }
        }
        catch (Exception error)
        {
            host.Report(error, routine.Owner);
        }
        routine.Stop();
    }
}
