using System.Collections;
using Engine.Loop;
using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A coroutine with a result: it ends with the first thing of that type that its steps yield.</summary>
public sealed class TypedRoutine<T>
{
    private readonly IEnumerator _steps;
    private T? _value;
    private Exception? _exception;
    private bool _isFinished;

    /// <summary>Starts the routine; its first part runs inside this call.</summary>
    public TypedRoutine(Component owner, IEnumerator steps)
    {
        _steps = steps;
        InternalRoutine = owner.StartRoutine(Run());
    }

    /// <summary>Raised once, however the routine ends.</summary>
    public event Action? Finished;

    /// <summary>For other routines to wait for.</summary>
    public Routine InternalRoutine { get; }

    public bool HasValue { get; private set; }

    /// <summary>The result; it throws what ended the routine early, and when there is no result.</summary>
    public T Value => _exception != null ? throw _exception : HasValue ? _value! : throw new InvalidOperationException("The routine has no result.");

    /// <summary>Whether it was stopped, or its component was.</summary>
    public bool IsCancelled => _exception is OperationCanceledException;

    public static explicit operator T(TypedRoutine<T> routine) => routine.Value;

    public static explicit operator Routine(TypedRoutine<T> routine) => routine.InternalRoutine;

    /// <summary>Stops the routine where it is; one that has ended keeps its result.</summary>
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

    /// <summary>Whether there is more to wait for.</summary>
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
    /// <summary>Starts a routine that ends with a result, or with this component.</summary>
    public static TypedRoutine<T> StartRoutine<T>(this Component owner, IEnumerator steps) => new(owner, steps);
}
