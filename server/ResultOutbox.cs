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
    private const double SecondsForStrangers = 3600;

    private static readonly Route EndMatch = Route.FromString("metagame.matchRemote.endMatch");

    private int _waiting;
    private int _hurries;

    /// <summary>Whether everything has been answered.</summary>
    public bool IsEmpty => _waiting == 0;

    /// <summary>Sends all that waits at once, since somebody may be there to take it.</summary>
    public void Hurry() => _hurries++;

    /// <summary>Sends a result until it is answered. Account servers book each only once.</summary>
    public async Task Deliver(EndMatchRequest battle)
    {
        var host = EngineHost.Current!;
        var (began, answered, told) = (host.Time, false, false);
        _waiting++;
        while (!answered)
        {
            var (sent, hurries) = (host.Time, _hurries);
            Send().Detach();
            // Goes on while a call is still under way: it may have gone to a server that never answers.
            await host.Until(() => answered || hurries != _hurries || host.Time >= sent + SecondsBetweenTries);
        }
        _waiting--;

        async Task Send()
        {
            string fault;
            try
            {
                var answer = await quenda.RPC<SimpleResponse>(EndMatch, battle);
                answered |= answer.Code.Length == 0 || RefusalCodes.IsFinal(answer.Code) || (answer.Code == RefusalCodes.Misdirected && host.Time - began > SecondsForStrangers);
                if (answer.Code.Length == 0)
                    return;
                fault = $"{answer.Code} {answer.Msg}";
            }
            catch (Exception error)
            {
                fault = error.Message;
            }
            // Log limit: once for each battle, as the account servers may be away for hours.
            if (!told)
                Logger.LogWarn(LogTag, $"The result of {battle.MatchId} {(answered ? "is refused" : "waits for an account server")}: {fault}");
            told = true;
        }
    }
}
