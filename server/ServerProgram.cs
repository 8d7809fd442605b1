using System.Diagnostics;
using System.Runtime.InteropServices;
using Engine;
using Engine.Content;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Server;

/// <summary>The program that runs battles for others: it needs no display and no graphics library.</summary>
public static class ServerProgram
{
    private const double FramesPerSecond = 30;

    /// <summary>Serves battles until the system asks it to end.</summary>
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
        var game = new GameData(ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(GameData).Assembly));
        using var host = new EngineHost(new HostSettings { StepLength = Clock.TickSize });
        var server = new ServerDelegate(game, defines);
        host.Build("Server", root => root.Add(server));
        using var stop = new ManualResetEventSlim();
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Stop);
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, Stop);

        var watch = Stopwatch.StartNew();
        var last = watch.Elapsed;
        while (!server.Finished && !stop.Wait(NextFrame(watch.Elapsed - last)))
        {
            var now = watch.Elapsed;
            host.Advance((now - last).TotalSeconds);
            last = now;
        }
        return 0;

        void Stop(PosixSignalContext signal)
        {
            signal.Cancel = true;
            stop.Set();
        }
    }

    private static TimeSpan NextFrame(TimeSpan spent) => TimeSpan.FromSeconds(Math.Max(0, 1 / FramesPerSecond - spent.TotalSeconds));
}
