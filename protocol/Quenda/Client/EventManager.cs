/*
 * Keeps the callbacks of pending requests by id and the listeners for pushed messages by route. A
 * request's entry is removed when its response or error arrives, while listeners stay until their
 * route is removed. Disposal fails the requests that still wait, and any added later. Nothing here
 * locks, so calls must not overlap on different threads.
 */
using Engine.Loop;

namespace Quenda;

/// <summary>Matches responses to requests by their ids, and pushed messages to listeners by their routes.</summary>
internal sealed class EventManager : IDisposable
{
    private readonly Dictionary<uint, (Action<byte[]> Success, Action<QuendaError>? Error)> _callbacks = [];
    private readonly Dictionary<string, List<Action<byte[]>>> _events = new(StringComparer.Ordinal);
    private bool _disposed;

    public void AddCallBack(uint id, Action<byte[]> success, Action<QuendaError>? error)
    {
        // Error callbacks may send new requests while the client is being disposed of. These fail immediately.
        if (_disposed)
            error?.Invoke(DisposedError);
        else
            _callbacks.Add(id, (success, error));
    }

    public void InvokeCallBack(uint id, byte[] body)
    {
        // Removing the entry first means that a callback runs at most once. Responses with an
        // unknown id are ignored.
        if (_callbacks.Remove(id, out var callback))
            callback.Success(body);
    }

    public void InvokeErrorCallBack(uint id, QuendaError error)
    {
        if (_callbacks.Remove(id, out var callback))
            callback.Error?.Invoke(error);
    }

    public void ClearAllCallbacks() => _callbacks.Clear();

    public void AddOnRouteEvent(string route, Action<byte[]> callback)
    {
        if (!_events.TryGetValue(route, out var callbacks))
            _events.Add(route, callbacks = []);
        callbacks.Add(callback);
    }

    public void RemoveOnRouteEvent(string route) => _events.Remove(route);

    public void RemoveAllOnRouteEvents() => _events.Clear();

    public void InvokeOnEvent(string route, byte[] body)
    {
        // The copy lets a callback add or remove listeners during the loop. Such changes apply
        // from the next message on.
        foreach (var callback in _events.GetValueOrDefault(route)?.ToArray() ?? [])
            callback.Raise(body);
    }

    public void Dispose()
    {
        _disposed = true;
        // Copied before clearing, so that the errors can still be raised, in ascending order of
        // id.
        var waiting = _callbacks.OrderBy(static callback => callback.Key).ToArray();
        _callbacks.Clear();
        _events.Clear();
        foreach (var (_, (_, error)) in waiting)
            error.Raise(DisposedError);
    }

    private static QuendaError DisposedError => new(QuendaError.QuendaInternalError, "quenda exited");
}
