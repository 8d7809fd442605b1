using System.Globalization;
using System.Net.Sockets;
using System.Text;
using Logging;

namespace NQuenda.Metrics;

/// <summary>Sends metrics and their tags to a StatsD collector. It does no harm if there is none.</summary>
public sealed class StatsdMetricsReporter : IMetricsReporter, IDisposable
{
    private readonly UdpClient _socket = new();
    private readonly string _prefix;
    private readonly string _constantTags;

    /// <param name="prefix">The prefix of all metric names.</param>
    /// <param name="constantTags">Tags for all metrics.</param>
    public StatsdMetricsReporter(string host, int port, string prefix, IReadOnlyDictionary<string, string> constantTags)
    {
        _prefix = prefix.TrimEnd('.') is { Length: > 0 } name ? name + "." : "";
        _constantTags = FormatTags(constantTags);
        try
        {
            _socket.Connect(host, port);
        }
        catch (Exception error) when (error is SocketException or ArgumentException)
        {
            Logger.LogWarn(nameof(StatsdMetricsReporter), $"Metrics are not collected because {host}:{port} can't be found: {error.Message}");
        }
    }

    public void ReportCount(string key, IReadOnlyDictionary<string, string> tags, double value) => Send(key, tags, value, "c");

    public void ReportGauge(string key, IReadOnlyDictionary<string, string> tags, double value) => Send(key, tags, value, "g");

    public void ReportSummary(string key, IReadOnlyDictionary<string, string> tags, double value) => Send(key, tags, value, "ms");

    public void Dispose() => _socket.Dispose();

    private static string FormatTags(IReadOnlyDictionary<string, string> tags) => string.Join(',', tags.Select(static tag => $"{tag.Key}:{Escape(tag.Value)}"));

    // Replaces characters with a special meaning in the protocol. Otherwise, callers could inject metrics through their tags.
    private static string Escape(string text) =>
        string.Concat(text.Select(static letter => char.IsControl(letter) || letter is ',' or '#' or '|' ? '_' : letter));

    private void Send(string key, IReadOnlyDictionary<string, string> tags, double value, string type)
    {
        var all = string.Join(',', new[] { _constantTags, FormatTags(tags) }.Where(static part => part.Length > 0));
        var line = string.Create(CultureInfo.InvariantCulture, $"{_prefix}{key}:{value}|{type}{(all.Length > 0 ? "|#" : "")}{all}");
        try
        {
            _socket.Send(Encoding.UTF8.GetBytes(line));
        }
        catch (Exception error) when (error is SocketException or InvalidOperationException)
        {
            // Only metrics are lost, for example because there is no collector.
        }
    }
}
