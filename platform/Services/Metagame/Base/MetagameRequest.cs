using Engine.Loop;

namespace Orvalis.Platform.Metagame;

/// <summary>A request that is waiting for its turn or its response.</summary>
internal abstract class MetagameRequest(int identifier, string route, QueuedRequestOptions options)
{
    public int Identifier => identifier;

    public string Route => route;

    public QueuedRequestOptions Options { get; private set; } = options;

    /// <summary>The number of the connection at the time when the request was queued or last sent.</summary>
    public int Connection { get; set; }

    /// <summary>Whether the request has been sent and has no response yet.</summary>
    public bool IsPending { get; protected set; }

    public bool IsCancelled { get; private set; }

    /// <param name="completion">Called at the end of the request, with the error from the servers or null.</param>
    public abstract Task Execute(IMetagameClient client, Action<MetagameServerError?> completion);

    /// <summary>Cancels the caller's task and ignores the result of the request.</summary>
    public virtual void Cancel()
    {
        IsCancelled = true;
        Options = new QueuedRequestOptions(ShouldHandleError: false);
    }

    public override string ToString() => $"{route} (#{identifier})";
}

internal sealed class MetagameRequest<T>(
    int identifier,
    string route,
    QueuedRequestOptions options,
    Func<object> parameters) : MetagameRequest(identifier, route, options)
{
    private readonly TaskCompletionSource<Result<T>> _response = new();

    public Task<Result<T>> Response => _response.Task;

    public override async Task Execute(IMetagameClient client, Action<MetagameServerError?> completion)
    {
        Result<T> response;
        IsPending = true;
        try
        {
            response = await client.Request<T>(Route, parameters());
        }
        catch (Exception error)
        {
            // Affects only this request: the game could not create its parameters, or they cannot be serialised.
            _response.TrySetException(error);
            Complete(null);
            return;
        }
        Complete(response.IsSuccessful ? null : (MetagameServerError)response.Exception!);
        _response.TrySetResult(response);

        void Complete(MetagameServerError? error)
        {
            IsPending = false;
            completion.Raise(error);
        }
    }

    public override void Cancel()
    {
        base.Cancel();
        _response.TrySetCanceled();
    }
}
