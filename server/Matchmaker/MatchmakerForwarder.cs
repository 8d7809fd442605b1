using System.Text;
using Engine;
using Engine.Loop;
using Engine.Services;
using Logging;
using Newtonsoft.Json.Linq;

namespace Taloran.Server.Matchmaker;

/// <summary>Tells the matchmaker over HTTP. Nothing depends on its answer.</summary>
public sealed class MatchmakerForwarder(EngineHost host, Defines defines) : IStatusForwarder
{
    private const string LogTag = "MatchmakerForwarder";

    public void SendReady() => Request("resyncRoom").Detach();

    public void SendOccupied() => Request("startMatch").Detach();

    public void SendTerminated() => Request("deregisterRoom").Detach();

    private async Task Request(string operation)
    {
        var address = new Uri($"{defines.MatchmakerUrl}/games/taloran/rooms/default/room/{operation}");
        var response = await host.Web.Send(new WebRequest("PUT", address)
        {
            Headers = { ["Content-Type"] = "application/json" },
            Body = Encoding.UTF8.GetBytes(BuildPayload()),
        });
        if (response.Error != null)
            Logger.LogError(LogTag, response.Error);
    }

    private string BuildPayload() => new JObject
    {
        ["id"] = defines.ServerId,
        ["gameId"] = "taloran",
        ["roomType"] = "default",
        ["metadata"] = new JObject { ["host"] = $"{defines.RoomHost}:{defines.RoomPort}" },
    }.ToString(Newtonsoft.Json.Formatting.None);
}
