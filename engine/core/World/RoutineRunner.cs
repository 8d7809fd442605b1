using System.Collections;
using Engine.Scenes;

namespace Engine.Loop;

/// <summary>A coroutine, which runs in parts over several frames. Keep a reference to stop it or to wait for it.</summary>
public sealed class Routine
{
    private readonly EngineHost _host;
    private readonly Component _owner;
    private readonly int _disableCount;
    private readonly Stack<IEnumerator> _stack = new();
    private object? _awaited;
    private double _resumeTime;
    private long _frame;
    private bool _running;

    internal Routine(Component owner, IEnumerator steps)
    {
        (_owner, _host, _disableCount) = (owner, owner.Host, owner.DisableCount);
        _stack.Push(steps);
    }

    public bool Finished { get; private set; }

    /// <summary>Whether the routine's component has stopped running since the routine started, even if only for a moment.</summary>
    internal bool IsAbandoned => !_owner.Running || _owner.DisableCount != _disableCount;

    /// <summary>Stops the routine. Its "finally" blocks still run.</summary>
    public void Stop()
    {
        if (Finished)
            return;
        Finished = true;
        if (!_running)
            DisposeSteps();
    }

    /// <summary>Runs the next part, unless the routine still has to wait.</summary>
    internal void Continue(bool endOfFrame)
    {
        if (endOfFrame != _awaited is Wait.EndOfFrameWait)
            return;
        // A routine can only run again in the same frame if it waits for the end of the frame.
        if (!endOfFrame
            && (_frame == _host.FrameCount
                || _resumeTime > _host.Time + EngineHost.TimeTolerance
                || _awaited is Task { IsCompleted: false } or Routine { Finished: false }))
            return;
        Run();
    }

    internal void Run()
    {
        _frame = _host.FrameCount;
        _running = true;
        try
        {
            if (_awaited is Task task)
                task.GetAwaiter().GetResult();
            if (!MoveNext())
                Finished = true;
        }
        catch (OperationCanceledException)
        {
            // Not an error: if a wait was cancelled, the code after it should not run.
            Finished = true;
        }
        catch (Exception error)
        {
            Finished = true;
            _host.Report(error, _owner);
        }
        _running = false;
        if (Finished)
            DisposeSteps();
    }

    private bool MoveNext()
    {
        while (!Finished && _stack.TryPeek(out var steps))
        {
            if (!steps.MoveNext())
            {
                _stack.Pop();
                continue;
            }
            if (steps.Current is IEnumerator nested)
            {
                _stack.Push(nested);
                continue;
            }
            _awaited = steps.Current;
            _resumeTime = _awaited switch
            {
                null or Wait or Task or Routine => 0,
                IConvertible seconds => _host.Time + seconds.ToDouble(null),
                _ => throw new NotSupportedException($"A routine cannot wait for a {_awaited.GetType().Name}."),
            };
            return true;
        }
        return false;
    }

    private void DisposeSteps()
    {
        while (_stack.TryPop(out var steps))
        {
            try
            {
                (steps as IDisposable)?.Dispose();
            }
            catch (Exception error)
            {
                _host.Report(error, _owner);
            }
        }
    }
}

/// <summary>
/// A special wait that a routine can yield. Routines can also yield null (waits for the next frame), a number of seconds of the
/// host's time, a task, another routine, or an iterator, which then runs as part of the routine.
/// </summary>
public abstract record Wait
{
    /// <summary>Continues at the end of this frame, after drawing.</summary>
    public static readonly Wait EndOfFrame = new EndOfFrameWait();

    internal sealed record EndOfFrameWait : Wait;
}

/// <summary>Runs the coroutines of a host until they finish or their component stops running.</summary>
public sealed class RoutineRunner
{
    private readonly EngineHost _host;
    private readonly List<Routine> _routines = [];

    internal RoutineRunner(EngineHost host) => _host = host;

    internal Routine Start(Component owner, IEnumerator steps)
    {
        _host.CheckThread();
        var routine = new Routine(owner, steps);
        routine.Run();
        if (!routine.Finished)
            _routines.Add(routine);
        return routine;
    }

    internal void Run(bool endOfFrame = false)
    {
        var count = _routines.Count;
        for (var i = 0; i < count; i++)
        {
            var routine = _routines[i];
            if (routine.IsAbandoned)
                routine.Stop();
            if (!routine.Finished)
                routine.Continue(endOfFrame);
        }
        _routines.RemoveAll(static r => r.Finished);
    }

    internal void StopAll()
    {
        for (var i = 0; i < _routines.Count; i++)
            _routines[i].Stop();
    }
}
