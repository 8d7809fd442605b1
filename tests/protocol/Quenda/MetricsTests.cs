using System.Net;
using System.Net.Sockets;
using System.Text;
using NQuenda.Metrics;

namespace Taloran.Protocol.Tests.Quenda;

public sealed class MetricsTests
{
    [Fact]
    public void Metrics_reach_the_collector_with_escaped_tags()
    {
        using var collector = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        // A missing collector must not cause an error.
        new StatsdMetricsReporter("nowhere.invalid", 1, "", new Dictionary<string, string>()).ReportCount("lost", new Dictionary<string, string>(), 1);
        using var reporter = new StatsdMetricsReporter(
            "127.0.0.1", ((IPEndPoint)collector.Client.LocalEndPoint!).Port, "server..", new Dictionary<string, string> { ["game"] = "taloran" });
        var reporters = new MetricsReporters();
        reporters.AddMetricReporter(reporter);
        reporters.ReportCount("exception", new Dictionary<string, string>(), 1);
        reporters.ReportTimer(false, "a.b|c\nfake:1", "rpc", "QND-404", TimeSpan.FromMilliseconds(2.5));
        reporters.Terminate();
        reporters.ReportCount("nobody hears this", new Dictionary<string, string>(), 1);
        reporter.ReportGauge("last", new Dictionary<string, string>(), 0.5);

        Assert.Equal("server.exception:1|c|#game:taloran", Receive());
        Assert.Equal("server.response_time_ns:2500000|ms|#game:taloran,status:fail,route:a.b_c_fake:1,type:rpc,code:QND-404", Receive());
        Assert.Equal("server.last:0.5|g|#game:taloran", Receive());

        string Receive()
        {
            IPEndPoint? from = null;
            return Encoding.UTF8.GetString(collector.Receive(ref from));
        }
    }
}
