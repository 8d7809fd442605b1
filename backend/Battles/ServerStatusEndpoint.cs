using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;

namespace Taloran.Backend.Battles;

/// <summary>Receives reports from battle servers on other computers about whether they are ready for a battle.</summary>
internal static class ServerStatusEndpoint
{
    private const int MaxBodySize = 4096;

    /// <summary>Starts listening on a separate port, which only battle servers need to reach.</summary>
    public static async Task<WebApplication> Start(BattleServerPool pool, int port)
    {
        var app = IsolatedWebApp.CreateBuilder(kestrel =>
        {
            kestrel.Limits.MaxRequestBodySize = MaxBodySize;
            kestrel.ListenAnyIP(port);
        }).Build();
        app.MapPut("/games/taloran/rooms/default/room/{operation}", (string operation, Report report) => HandleReport(pool, operation, report));
        await app.StartAsync();
        return app;
    }

    private static IResult HandleReport(BattleServerPool pool, string operation, Report report)
    {
        if (report is not { Id: { } id, Metadata.Host: { } host })
            return Results.BadRequest();
        switch (operation)
        {
            case "resyncRoom":
                pool.AddReady(new BattleServerPool.Server(id, host));
                break;
            case "startMatch":
                pool.MarkOccupied(id);
                break;
            default:
                pool.Remove(id);
                break;
        }
        return Results.Ok();
    }

    internal sealed record Report(string? Id, Metadata? Metadata);

    internal sealed record Metadata(string? Host);
}
