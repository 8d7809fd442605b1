using Engine;
using Engine.Loop;
using Logging;
using NQuenda;
using Taloran.Server.Quenda;
using Taloran.Shared.Protos;

namespace Taloran.Server;

/// <summary>
/// Outbox with at-least-once delivery: keeps the results of battles and sends them until an account server has answered
/// that they are booked, or never will be.
/// </summary>
internal sealed class ResultOutbox(QuendaServer quenda)
{
    private const string LogTag = "ResultOutbox";
    private const double SecondsBetweenTries = 4;

    // For the account server that knows the players to come back. They may also be gone for good, with their folder.
    private const double MisdirectedTimeoutSeconds = 3600;

    private static readonly Route EndMatch = Route.FromString("metagame.matchRemote.endMatch");

    private int _pending;
    private int _retryRequests;

    /// <summary>Whether everything has been answered.</summary>
    public bool IsEmpty => _pending == 0;

    /// <summary>Sends all that waits at once, since somebody may be there to take it.</summary>
    public void RetryNow() => _retryRequests++;

    /// <summary>Sends a result until it is answered. Account servers book each only once.</summary>
    public async Task Deliver(EndMatchRequest result)
    {
        var host = EngineHost.Current!;
        var (startedAt, isDone, isLogged) = (host.Time, false, false);
        _pending++;
        while (!isDone)
        {
            var (sent, retryRequests) = (host.Time, _retryRequests);
            Send().Detach();
            // Goes on while a call is still under way: it may have gone to a server that never answers.
            await host.Until(() => isDone || retryRequests != _retryRequests || host.Time >= sent + SecondsBetweenTries);
        }
        _pending--;

        async Task Send()
        {
            string reason;
            try
            {
                var response = await quenda.RPC<SimpleResponse>(EndMatch, result);
                isDone |= response.Code.Length == 0 || ApiErrorCodes.IsFinal(response.Code) || (response.Code == ApiErrorCodes.Misdirected && host.Time - startedAt > MisdirectedTimeoutSeconds);
                if (response.Code.Length == 0)
                    return;
                reason = $"{response.Code} {response.Msg}";
            }
            catch (Exception error)
            {
                reason = error.Message;
            }
            // Log limit: once for each battle, as the account servers may be away for hours.
            if (!isLogged)
                Logger.LogWarn(LogTag, $"The result of {result.MatchId} {(isDone ? "is refused" : "waits for an account server")}: {reason}");
            isLogged = true;
        }
    }
}
