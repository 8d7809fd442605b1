using System.Text.RegularExpressions;
using Engine.Loop;

namespace Orvalis.Platform.Metagame;

/// <summary>
/// Sends requests as soon as there is a connection. Queued requests are sent one after another, and all others in parallel.
/// </summary>
internal sealed partial class MetagameRequestHandler(IMetagameClient client, IPlatformLogger logger, bool removesCancelled)
{
    private readonly List<MetagameRequest> _queue = [];
    private readonly Dictionary<int, MetagameRequest> _offQueue = [];
    private int _lastIdentifier;
    private int _connection;
    private bool _isClosed;

    /// <summary>If set, handles failures in the queue. The queue stops until the failed request is removed or sent again.</summary>
    public IMetagameConnectionQueueServerErrorHandler? QueueServerErrorHandler { get; set; }

    public MetagameRequest<T> Request<T>(string route, QueuedRequestOptions options, Func<object> parameters)
    {
        var request = new MetagameRequest<T>(++_lastIdentifier, route, options, parameters) { Connection = _connection };
        _queue.Add(request);
        logger.LogDebug($"[MetagameConnection] Add new request on route {route}. Queue size: {_queue.Count}.");
        if (_queue.Count == 1)
            TriggerQueue();
        return request;
    }

    public MetagameRequest<T> RequestOffQueue<T>(string route, Func<object> parameters)
    {
        var request = new MetagameRequest<T>(++_lastIdentifier, route, new QueuedRequestOptions(), parameters);
        _offQueue.Add(request.Identifier, request);
        if (CanSend)
            ExecuteOffQueue(request);
        return request;
    }

    public void CancelRequest(int identifier)
    {
        var request = _offQueue.GetValueOrDefault(identifier) ?? _queue.Find(queued => queued.Identifier == identifier);
        if (request == null)
        {
            logger.LogWarning($"[MetagameConnection] Attempted to cancel request with identifier '{identifier}' but it wasn't found.");
            return;
        }
        request.Cancel();
        logger.LogDebug($"[MetagameConnection] Canceled request: {request}.");
        if (removesCancelled && _queue.FirstOrDefault() == request)
            TriggerQueue();
    }

    /// <summary>
    /// Call this when the game disconnects or connects again. Otherwise, failures on the previous connection would affect the next
    /// one.
    /// </summary>
    public void ChangeConnection() => _connection++;

    /// <summary>Makes all requests fail from now on, because the client has been disposed of. Otherwise, they would wait forever.</summary>
    public void Close()
    {
        _isClosed = true;
        QueueServerErrorHandler = null;
        ResumeRequests();
    }

    /// <summary>Resumes the queue and sends all waiting requests that are not in the queue.</summary>
    public void ResumeRequests()
    {
        TriggerQueue();
        foreach (var request in _offQueue.Values.Where(static request => !request.IsPending).ToArray())
            ExecuteOffQueue(request);
    }

    private bool CanSend => _isClosed || client.IsConnected;

    private void ExecuteOffQueue(MetagameRequest request) => request.Execute(client, error =>
    {
        if (error != null)
            logger.LogWarning($"[MetagameConnection] Request {request} failed. Error code: {error.Code}, message: {error.Message}.");
        _offQueue.Remove(request.Identifier);
    }).Detach();

    private void TriggerQueue()
    {
        while (removesCancelled && _queue.FirstOrDefault()?.IsCancelled == true)
            _queue.RemoveAt(0);
        if (!CanSend || _queue.FirstOrDefault() is not { IsPending: false } first)
            return;
        first.Connection = _connection;
        logger.LogDebug($"[MetagameConnection] Requesting {first}");
        first.Execute(client, error =>
        {
            if (error == null)
                Finish(first);
            else if (QueueServerErrorHandler != null)
                QueueServerErrorHandler.HandleQueuedRequestFailure(new QueuedRequestMetadata(first.Identifier, first.Route, first.Options), error);
            else
                HandleFailure(first, error);
        }).Detach();
    }

    /// <summary>
    /// Removes a request from the front of the queue and starts the next one. Does nothing if the request has already been
    /// removed.
    /// </summary>
    private void Finish(MetagameRequest request)
    {
        if (_queue.FirstOrDefault() != request)
            return;
        _queue.RemoveAt(0);
        TriggerQueue();
    }

    private void HandleFailure(MetagameRequest request, MetagameServerError error)
    {
        if (!request.Options.ShouldHandleError)
        {
            Finish(request);
            return;
        }
        if (IsCritical(error))
        {
            logger.LogWarning($"<MetagameRequestHandler> Invalid queued request {request} in context. Invoking abort callback.");
            var dropped = _queue.FindAll(queued => queued.Connection <= request.Connection);
            _queue.RemoveAll(dropped.Contains);
            foreach (var other in dropped.Where(other => other != request))
                other.Cancel();
        }
        if (request.Connection == _connection)
            client.ForceDisconnect();
        else
            TriggerQueue();
    }

    /// <summary>
    /// Whether an error also cancels the requests behind the failed one in the queue. False if the status is below 400 and
    /// there is no message.
    /// </summary>
    private static bool IsCritical(MetagameServerError error) =>
        !int.TryParse(HttpStatus.Match(error.Code ?? "").Value, out var status) || status >= 400 || error.Message.Length > 0;

    [GeneratedRegex("[0-9]{3}$")]
    private static partial Regex HttpStatus { get; }
}
