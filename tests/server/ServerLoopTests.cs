using System.Diagnostics;
using Engine;
using Logging;

namespace Taloran.Server.Tests;

public sealed class ServerLoopTests
{
    private const float Step = 0.02f;

    [Fact]
    public async Task Server_loop_runs_several_engines_in_real_time_until_each_one_quits()
    {
        var loop = new ServerLoop();
        EngineHost[] hosts = [Create(), Create(), Create()];
        var watch = Stopwatch.StartNew();
        var runs = Array.ConvertAll(hosts, loop.Run);
        hosts[0].Post(hosts[0].Application.Quit);
        await runs[0];
        await hosts[1].Delay(100);
        // The length of a step only has single precision.
        Assert.InRange(hosts[1].Time, 0.1 - 1e-6, watch.Elapsed.TotalSeconds);
        Assert.False(runs[1].IsCompleted);

        foreach (var host in hosts[1..])
            host.Post(host.Application.Quit);
        await Task.WhenAll(runs);
        // A host can also join after all others have ended.
        using var late = Create();
        late.Post(late.Application.Quit);
        await loop.Run(late);
        foreach (var host in hosts)
            host.Dispose();
    }

    private static EngineHost Create() => new(new HostSettings { StepLength = Step, Log = new Log(null) });
}
