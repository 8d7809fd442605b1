namespace Orvalis.Platform;

/// <summary>Whether an operation succeeded, with the error if it did not.</summary>
public readonly struct Result
{
    private readonly bool _failed;

    /// <summary>Creates a failure, even if the exception is null.</summary>
    public Result(Exception? exception)
    {
        Exception = exception;
        _failed = true;
    }

    public static Result Success => default;

    public Exception? Exception { get; }

    public bool IsSuccessful => !_failed;

    public static Result Error(Exception? exception) => new(exception);

    public void Match(Action onSuccess, Action<Exception?> onFailure)
    {
        if (_failed)
            onFailure(Exception);
        else
            onSuccess();
    }

    public void IfSuccess(Action onSuccess)
    {
        if (!_failed)
            onSuccess();
    }

    public void IfError(Action<Exception?> onError)
    {
        if (_failed)
            onError(Exception);
    }

    public override string ToString() => $"Result: IsSuccessful={IsSuccessful} Exception={Exception?.ToString() ?? "null"}";
}

/// <summary>The value of an operation, or the error if it failed.</summary>
public readonly struct Result<T>
{
    private readonly bool _failed;

    private Result(T value, Exception? exception, bool failed)
    {
        Value = value;
        Exception = exception;
        _failed = failed;
    }

    /// <summary>The value, or the type's default after a failure.</summary>
    public T Value { get; }

    public Exception? Exception { get; }

    public bool IsSuccessful => !_failed;

    public static Result<T> Success(T value) => new(value, null, false);

    public static Result<T> Error(Exception? exception) => new(default!, exception, true);

    /// <summary>Converts the value. A failure stays unchanged.</summary>
    public Result<TOther> Select<TOther>(Func<T, TOther> selector) => _failed ? Result<TOther>.Error(Exception) : Result<TOther>.Success(selector(Value));

    /// <summary>Returns the same result without its value.</summary>
    public Result WithoutValue() => _failed ? Result.Error(Exception) : Result.Success;

    /// <summary>Converts the error. A success stays unchanged.</summary>
    public Result<T> SelectError(Func<Exception?, Exception?> selector) => _failed ? Error(selector(Exception)) : this;

    public void Match(Action<T> onSuccess, Action<Exception?> onFailure)
    {
        if (_failed)
            onFailure(Exception);
        else
            onSuccess(Value);
    }

    public void IfSuccess(Action<T> onSuccess)
    {
        if (!_failed)
            onSuccess(Value);
    }

    public void IfError(Action<Exception?> onError)
    {
        if (_failed)
            onError(Exception);
    }

    public override string ToString() =>
        $"Result: IsSuccessful={IsSuccessful}, Exception={{ {Exception?.ToString() ?? "null"} }}, Value={{ {Value?.ToString() ?? "null"} }}";
}
