namespace Orvalis.Platform.Metagame;

/// <summary>A queued request.</summary>
internal abstract class MetagameRequest(int identifier, string route, QueuedRequestOptions options)
{
    public int Identifier => identifier;

    public string Route => route;

    public QueuedRequestOptions Options { get; private set; } = options;

    /// <summary>Whether the servers have been asked and have not answered yet.</summary>
    public bool IsUnderWay { get; protected set; }

    public bool IsCancelled { get; private set; }

    /// <param name="completion">Hears the error or null, before whoever waits for the answer.</param>
    public abstract Task Execute(IMetagameClient client, Action<MetagameServerError?> completion);

    /// <summary>Fails the request for its caller and ignores what becomes of it.</summary>
    public virtual void Cancel()
    {
        IsCancelled = true;
        Options = new QueuedRequestOptions(ShouldHandleError: false);
    }

    public override string ToString() => $"{route} (#{identifier})";
}

internal sealed class MetagameRequest<T>(int identifier, string route, QueuedRequestOptions options, Func<object> parameters) : MetagameRequest(identifier, route, options)
{
    private readonly TaskCompletionSource<Result<T>> _answer = new();

    public Task<Result<T>> Answer => _answer.Task;

    public override async Task Execute(IMetagameClient client, Action<MetagameServerError?> completion)
    {
        object body;
        try
        {
            body = parameters();
        }
        catch (Exception error)
        {
            // Fails at once, as nothing was sent.
            _answer.TrySetException(error);
            completion(null);
            return;
        }
        try
        {
            var sent = client.Request<T>(Route, body);
            IsUnderWay = true;
            var answer = await sent;
            IsUnderWay = false;
            completion(answer.IsSuccessful ? null : (MetagameServerError)answer.Exception!);
            _answer.TrySetResult(answer);
        }
        catch (Exception error)
        {
            IsUnderWay = false;
            _answer.TrySetException(error);
            throw;
        }
    }

    public override void Cancel()
    {
        base.Cancel();
        _answer.TrySetCanceled();
    }
}
