namespace Orvalis.Platform;

/// <summary>How an operation ended: well, or with an error that says why not.</summary>
public readonly struct Result
{
    private readonly bool _failed;

    /// <summary>A failure, also without an exception.</summary>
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

/// <summary>The value of an operation, or the error that says why there is none.</summary>
public readonly struct Result<T>
{
    private readonly bool _failed;

    private Result(T value, Exception? exception, bool failed)
    {
        Value = value;
        Exception = exception;
        _failed = failed;
    }

    /// <summary>The default of its type after a failure.</summary>
    public T Value { get; }

    public Exception? Exception { get; }

    public bool IsSuccessful => !_failed;

    public static Result<T> Success(T value) => new(value, null, false);

    public static Result<T> Error(Exception? exception) => new(default!, exception, true);

    /// <summary>Maps the value; a failure stays what it is.</summary>
    public Result<TOther> Select<TOther>(Func<T, TOther> selector) => _failed ? Result<TOther>.Error(Exception) : Result<TOther>.Success(selector(Value));

    /// <summary>The same outcome without the value.</summary>
    public Result WithoutValue() => _failed ? Result.Error(Exception) : Result.Success;

    /// <summary>Maps the error; a success stays what it is.</summary>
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
