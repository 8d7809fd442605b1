/*
 * Wires up one battle server, runs it on the calling thread's behalf and returns 0 after a normal
 * stop or 1 if the settings are malformed or the cluster cannot be joined. The server component is
 * added to the host before the cluster is joined, because joining announces the account servers
 * that already exist. ServerLoop then advances the host until its application quits, and the
 * cluster connection closes last.
 */
using Engine;
using Engine.Services;
using Logging;
using NQuenda;
using Taloran.Server.Matchmaker;
using Taloran.Server.Quenda;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Util;

namespace Taloran.Server;

/// <summary>The entry point of a standalone battle server. It needs neither a display nor a graphics library.</summary>
public static class ServerProgram
{
    private static readonly TimeSpan ShutdownTimeout = TimeSpan.FromSeconds(2);

    /// <summary>Serves battles until the program is asked to stop. Returns its exit code.</summary>
    public static int Run()
    {
        Defines defines;
        try
        {
            defines = new Defines(Environment.GetEnvironmentVariable);
        }
        catch (FormatException error)
        {
            Console.Error.WriteLine(error.Message);
            return 1;
        }
        var quenda = QuendaServer.OverNetwork(defines);
        Log.ProcessWide.IsLimited = true;
        using var host = new EngineHost(new HostSettings { StepLength = Clock.TickSize, Log = Log.ProcessWide });
        using (host.Enter())
        {
            // Writes exceptions to the console and counts them in the metrics.
            Observability.Initialize([LogKind.Exception], new ConsoleObservabilityService());
            Observability.OnException += _ => quenda.Metrics.ReportCount("exception", new Dictionary<string, string>(), 1);
        }
        var game = GameData.Load();
        // Assigned below because the two objects need each other: the forwarder's callback reads
        // this variable only when it is invoked, which must not happen before the assignment.
        ServerDelegate server = null!;
        IStatusForwarder forwarder = defines.UseCorvane
            ? new CorvaneForwarder(host, defines, new CorvaneClient(host, ConnectToScheduler(host, defines)), () => server.Terminate())
            : new MatchmakerForwarder(host, defines);
        server = new ServerDelegate(game, defines, quenda, forwarder);
        host.Build("Server", root => root.Add(server));
        try
        {
            // Wait wraps a failure in an AggregateException, so the filter inspects the inner one.
            // Anything but a QuendaException propagates.
            quenda.Initialize().Wait();
        }
        catch (AggregateException error) when (error.InnerException is QuendaException)
        {
            Console.Error.WriteLine(error.InnerException.Message);
            return 1;
        }
        // Posts the quit to the host instead of running it in the signal's callback.
        // ServerDelegate may then delay the exit to deliver pending results.
        using var signals = new StopSignals(() => host.Post(host.Application.Quit));

        // Blocks until the host has ended, since pending results still need the cluster. An error
        // that ended the host is rethrown here.
        new ServerLoop().Run(host).Wait();
        // Gives up waiting after ShutdownTimeout and still returns 0.
        quenda.Terminate().Wait(ShutdownTimeout);
        return 0;

        // Uses the web client if the library's Load returns null.
        static ICorvaneNative ConnectToScheduler(EngineHost host, Defines defines) =>
            (ICorvaneNative?)CorvaneLibrary.Load(defines.CorvaneUrl) ?? new CorvaneWebClient(host.Web, defines.CorvaneUrl, defines.ServerId);
    }
}
