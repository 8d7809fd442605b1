using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;

namespace Taloran.Backend.Battles;

/// <summary>Hears from battle servers on other machines whether they can take a battle.</summary>
internal static class RoomReports
{
    private const int MaxBodySize = 4096;

    /// <summary>Listens on a port of its own, which only battle servers need to reach.</summary>
    public static async Task<WebApplication> Listen(ReadyRooms rooms, int port)
    {
        var app = BareWeb.Create(kestrel =>
        {
            kestrel.Limits.MaxRequestBodySize = MaxBodySize;
            kestrel.ListenAnyIP(port);
        }).Build();
        app.MapPut("/games/taloran/rooms/default/room/{operation}", (string operation, Report report) => Hear(rooms, operation, report));
        await app.StartAsync();
        return app;
    }

    private static IResult Hear(ReadyRooms rooms, string operation, Report report)
    {
        if (report is not { Id: { } id, Metadata.Host: { } host })
            return Results.BadRequest();
        switch (operation)
        {
            case "resyncRoom":
                rooms.Add(new ReadyRooms.Room(id, host));
                break;
            case "startMatch":
                rooms.Occupy(id);
                break;
            default:
                rooms.Remove(id);
                break;
        }
        return Results.Ok();
    }

    internal sealed record Report(string? Id, Place? Metadata);

    internal sealed record Place(string? Host);
}
