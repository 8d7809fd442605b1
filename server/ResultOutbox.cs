using Engine;
using Engine.Loop;
using Logging;
using NQuenda;
using Taloran.Server.Quenda;
using Taloran.Shared.Protos;

namespace Taloran.Server;

/// <summary>
/// Outbox with at-least-once delivery: keeps the results of battles and sends them until an account server has recorded
/// or permanently rejected them.
/// </summary>
internal sealed class ResultOutbox(QuendaServer quenda)
{
    private const string LogTag = "ResultOutbox";
    private const double SecondsBetweenTries = 4;

    // How long to wait for the account server that has the players' accounts. It may never return.
    private const double MisdirectedTimeoutSeconds = 3600;

    private static readonly Route EndMatch = Route.FromString("metagame.matchRemote.endMatch");

    private int _pending;
    private int _retryRequests;

    /// <summary>Whether there is nothing left to deliver.</summary>
    public bool IsEmpty => _pending == 0;

    /// <summary>Sends all pending results immediately because an account server that can record them may have returned.</summary>
    public void RetryNow() => _retryRequests++;

    /// <summary>Sends a result until there is a final response. Account servers record each result only once.</summary>
    public async Task Deliver(EndMatchRequest result)
    {
        var host = EngineHost.Current!;
        var (startedAt, isDone, isLogged) = (host.Time, false, false);
        _pending++;
        while (!isDone)
        {
            var (sent, retryRequests) = (host.Time, _retryRequests);
            Send().Detach();
            // Sends again even if a call is still pending: its server may never respond.
            await host.Until(() => isDone || retryRequests != _retryRequests || host.Time >= sent + SecondsBetweenTries);
        }
        _pending--;

        async Task Send()
        {
            string reason;
            try
            {
                var response = await quenda.RPC<SimpleResponse>(EndMatch, result);
                isDone |= response.Code.Length == 0
                    || ApiErrorCodes.IsFinal(response.Code)
                    || (response.Code == ApiErrorCodes.Misdirected && host.Time - startedAt > MisdirectedTimeoutSeconds);
                if (response.Code.Length == 0)
                    return;
                reason = $"{response.Code} {response.Msg}";
            }
            catch (Exception error)
            {
                reason = error.Message;
            }
            // Logs this only once for each battle because the account servers may be down for hours.
            if (!isLogged)
                Logger.LogWarn(LogTag, $"The result of {result.MatchId} {(isDone ? "was rejected" : "is waiting for an account server")}: {reason}");
            isLogged = true;
        }
    }
}
