using System.Collections;
using Engine.Loop;
using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A coroutine with a result. It ends with the first value of the given type that its steps yield.</summary>
public sealed class TypedRoutine<T>
{
    private readonly IEnumerator _steps;
    private T? _value;
    private Exception? _exception;
    private bool _isFinished;

    /// <summary>Starts the routine. Its first part runs within this call.</summary>
    public TypedRoutine(Component owner, IEnumerator steps)
    {
        _steps = steps;
        InternalRoutine = owner.StartRoutine(Run());
    }

    /// <summary>Raised once when the routine ends, for any reason.</summary>
    public event Action? Finished;

    /// <summary>The underlying routine. Other routines can wait for it.</summary>
    public Routine InternalRoutine { get; }

    public bool HasValue { get; private set; }

    /// <summary>The result. Throws an exception if the routine has no result, for example because it failed or was stopped.</summary>
    public T Value => _exception != null ? throw _exception : HasValue ? _value! : throw new InvalidOperationException("The routine has no result.");

    /// <summary>
    /// Whether the routine was stopped before it ended, for example together with its component. Also true if a task that it waited for
    /// has failed.
    /// </summary>
    public bool IsCancelled => _exception is OperationCanceledException;

    public static explicit operator T(TypedRoutine<T> routine) => routine.Value;

    public static explicit operator Routine(TypedRoutine<T> routine) => routine.InternalRoutine;

    /// <summary>Stops the routine. If it has already ended, it keeps its result.</summary>
    public void Cancel() => InternalRoutine.Stop();

    private IEnumerator Run()
    {
        try
        {
            while (Advance())
                yield return _steps.Current;
            _isFinished = true;
        }
        finally
        {
            if (!_isFinished)
                _exception = new OperationCanceledException();
            (_steps as IDisposable)?.Dispose();
            Finished.Raise();
            Finished = null;
        }
    }

    /// <summary>Runs the next step. Returns false if the routine has ended.</summary>
    private bool Advance()
    {
        try
        {
            if (!_steps.MoveNext())
                return false;
        }
        catch (Exception error)
        {
            _exception = error;
            return false;
        }
        if (_steps.Current is not T value)
            return true;
        (_value, HasValue) = (value, true);
        return false;
    }
}

public static class RoutineExtensions
{
    /// <summary>Starts a coroutine with a result on this component. If the component stops running first, the coroutine is cancelled.</summary>
    public static TypedRoutine<T> StartRoutine<T>(this Component owner, IEnumerator steps) => new(owner, steps);
}
