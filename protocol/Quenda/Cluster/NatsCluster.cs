/*
 * Receives calls on a NATS subject derived from the server's id and sends calls to the subjects of
 * others, while a ServerList reports which servers exist. Initialize connects, subscribes, starts
 * the Serve loop and then joins the list. Serve starts a task for each call, which runs the
 * handler and sends the reply. These tasks are kept in a set, which limits how many run at once
 * and lets Terminate wait for them.
 */
using System.Text;
using Google.Protobuf;
using Logging;
using NATS.Client.Core;
using NQuenda.Protos;

namespace NQuenda;

/// <summary>A cluster of servers that can run on different computers. NATS transmits their calls, and etcd lists the servers.</summary>
public sealed class NatsCluster(NatsConfig nats, SDConfig discovery) : IClusterNative
{
    private const string LogTag = "NatsCluster";

    /// <summary>
    /// Used by the Serve loop, by finished calls and by Terminate on different threads, so each
    /// access locks the set itself.
    /// </summary>
    private readonly HashSet<Task> _activeCalls = [];
    private NatsConnection? _connection;
    private INatsSub<byte[]>? _subscription;
    /// <summary>
    /// Completed from the start, so that Terminate can await it even if Initialize failed before
    /// the loop began.
    /// </summary>
    private Task _serveTask = Task.CompletedTask;
    private ServerList? _serverList;

    /// <summary>Whether the connection is open. If it has just failed, this may still be true for a moment.</summary>
    internal bool IsConnected => _connection?.ConnectionState == NatsConnectionState.Open;

    public async Task<bool> Initialize(Server self, Func<Request, Task<Response>> answer, Action<ServiceDiscoveryAction, Server> onServer)
    {
        try
        {
            _connection = await Connect(self.Id);
            _subscription = await _connection.SubscribeCoreAsync<byte[]>(Subject(self.Id));
            // Subscribes and serves before joining the list, so that calls can be received by the
            // time other servers learn of this one.
            _serveTask = Task.Run(() => Serve(_subscription, answer));
            _serverList = new ServerList(discovery, self, onServer);
            await _serverList.Join();
            return true;
        }
        catch (Exception error)
        {
            // Catches all exceptions because an invalid address in the settings can cause many different ones.
            Logger.LogError(
                LogTag,
                $"Can't reach the other servers: {error.Message.TrimEnd('.')}. Are nats-server and etcd running, and are their addresses correct?");
            await Terminate();
            return false;
        }
    }

    public async Task<Response> Rpc(string serverId, Request request, CancellationToken token)
    {
        // The library's own timeout only starts when the request has been sent. Without a connection, the call would wait forever.
        using var deadline = CancellationTokenSource.CreateLinkedTokenSource(token);
        deadline.CancelAfter(nats.RequestTimeoutMs);
        try
        {
            var reply = await _connection!.RequestAsync<byte[], byte[]>(Subject(serverId), request.ToByteArray(), cancellationToken: deadline.Token);
            // A protobuf message with only default values has no bytes, and arrives as null.
            return Response.Parser.ParseFrom(reply.Data ?? []);
        }
        catch (NatsNoRespondersException)
        {
            // Nobody has subscribed to the subject. This case must come before the next one, which
            // would also catch this exception as a NatsException and report a timeout.
            return ErrorCodes.CreateResponse(ErrorCodes.NotFound, $"there is no server {serverId}");
        }
        catch (Exception error) when (error is NatsException or OperationCanceledException)
        {
            // Cancellation by the caller's token ends up here too, and gives the same code as a
            // passed deadline.
            return ErrorCodes.CreateResponse(ErrorCodes.Timeout, $"{serverId} did not respond");
        }
    }

    public async Task Terminate()
    {
        // Also runs after a failed Initialize, so each part may be missing. The order matters:
        // unsubscribing ends the Serve loop, and after that no call is added, so the copy of the
        // set is complete. The connection is closed last because running calls still need it for
        // their replies.
        if (_subscription != null)
            await _subscription.UnsubscribeAsync();
        await _serveTask;
        Task[] activeCalls;
        lock (_activeCalls)
            activeCalls = [.. _activeCalls];
        // Waits for the calls or the deadline, whichever comes first. WhenAny does not rethrow the
        // exception of a failed call, so the steps below still run.
        await Task.WhenAny(Task.WhenAll(activeCalls), Task.Delay(nats.ServerShutdownDeadlineMs));
        if (_serverList != null)
            await _serverList.Leave();
        if (_connection != null)
            await _connection.DisposeAsync();
    }

    // Encodes ids because they may contain characters with a special meaning in subjects.
    private static string Subject(string serverId) => $"quenda.rpc.{Convert.ToHexStringLower(Encoding.UTF8.GetBytes(serverId))}";

    private async Task<NatsConnection> Connect(string name)
    {
        // The first attempt is not a retry: with 3 retries there are up to four attempts, numbered
        // 0 to 3. When the last one fails, the filter no longer matches and the exception reaches
        // Initialize.
        for (var attempt = 0; ; attempt++)
        {
            var connection = new NatsConnection(new NatsOpts
            {
                Url = nats.Endpoint,
                Name = name,
                ConnectTimeout = TimeSpan.FromMilliseconds(nats.ConnectionTimeoutMs),
                RequestTimeout = TimeSpan.FromMilliseconds(nats.RequestTimeoutMs),
            });
            try
            {
                await connection.ConnectAsync();
                return connection;
            }
            catch (NatsException) when (attempt < nats.MaxConnectionRetries)
            {
                await connection.DisposeAsync();
                await Task.Delay(nats.ConnectionTimeoutMs);
            }
        }
    }

    private async Task Serve(INatsSub<byte[]> calls, Func<Request, Task<Response>> answer)
    {
        await foreach (var call in calls.Msgs.ReadAllAsync())
        {
            lock (_activeCalls)
            {
                // With a limit of 100, a call that arrives while 100 are in the set is answered
                // with "server busy". That answer is a task in the set as well, and counts until
                // it is sent.
                var handler = _activeCalls.Count < nats.MaxPendingMessages ? answer : RejectBusy;
                var work = Task.Run(() => Respond(call, handler));
                _activeCalls.Add(work);
                // Attached only after the task is in the set, so that even a call that finishes at
                // once is removed again.
                work.ContinueWith(RemoveCall, TaskScheduler.Default);
            }
        }
    }

    private static Task<Response> RejectBusy(Request request) => Task.FromResult(ErrorCodes.CreateResponse(ErrorCodes.Failed, "server busy"));

    private static async Task Respond(NatsMsg<byte[]> call, Func<Request, Task<Response>> answer)
    {
        try
        {
            await call.ReplyAsync((await HandleCall(call.Data ?? [], answer)).ToByteArray());
        }
        catch (NatsException error)
        {
            Logger.LogWarn(LogTag, $"Could not respond to a call: {error.Message}");
        }
    }

    private static async Task<Response> HandleCall(byte[] call, Func<Request, Task<Response>> answer)
    {
        try
        {
            return await answer(Request.Parser.ParseFrom(call));
        }
        catch (InvalidProtocolBufferException error)
        {
            // Answers unreadable bytes with an error, so that the caller does not have to wait for
            // its timeout.
            return ErrorCodes.CreateResponse(ErrorCodes.Failed, error.Message);
        }
    }

    private void RemoveCall(Task work)
    {
        lock (_activeCalls)
            _activeCalls.Remove(work);
    }
}
