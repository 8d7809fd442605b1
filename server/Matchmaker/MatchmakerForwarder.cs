using System.Text;
using Engine;
using Engine.Loop;
using Engine.Services;
using Logging;
using Newtonsoft.Json.Linq;

namespace Taloran.Server.Matchmaker;

/// <summary>Reports to the matchmaker over HTTP. Ignores the body of its responses.</summary>
public sealed class MatchmakerForwarder(EngineHost host, Defines defines) : IStatusForwarder
{
    private const string LogTag = "MatchmakerForwarder";
    private const int MillisecondsBetweenReports = 30_000;

    private int _statusVersion;
    private string? _lastError;

    public void SendReady() => KeepReportingReady().Detach();

    public void SendOccupied() => ReportChange("startMatch");

    public void SendTerminated() => ReportChange("deregisterRoom");

    // Repeats the report because the matchmaker may have missed it or forgotten this server.
    private async Task KeepReportingReady()
    {
        for (var status = ++_statusVersion; status == _statusVersion; await host.Delay(MillisecondsBetweenReports))
            await Request("resyncRoom");
    }

    private void ReportChange(string operation)
    {
        _statusVersion++;
        Request(operation).Detach();
    }

    private async Task Request(string operation)
    {
        var address = new Uri($"{defines.MatchmakerUrl}/games/taloran/rooms/default/room/{operation}");
        var response = await host.Web.Send(new WebRequest("PUT", address)
        {
            Headers = { ["Content-Type"] = "application/json" },
            Body = Encoding.UTF8.GetBytes(BuildPayload()),
        });
        // Does not log the same error again and again, because the matchmaker may be down for hours.
        if (response.Error != null && response.Error != _lastError)
            Logger.LogError(LogTag, response.Error);
        _lastError = response.Error;
    }

    private string BuildPayload() => new JObject
    {
        ["id"] = defines.ServerId,
        ["gameId"] = "taloran",
        ["roomType"] = "default",
        ["metadata"] = new JObject { ["host"] = $"{defines.RoomHost}:{defines.RoomPort}" },
    }.ToString(Newtonsoft.Json.Formatting.None);
}
