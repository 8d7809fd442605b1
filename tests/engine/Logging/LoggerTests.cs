using Engine.Scenes;
using Logging;

namespace Engine.Tests.Logging;

public sealed class LoggerTests
{
    private readonly StringWriter _output = new();

    [Fact]
    public async Task Log_message_is_received_once_and_not_by_other_engine_instances()
    {
        using var host = new EngineHost(new HostSettings { Log = new Log(_output) });
        using var other = new EngineHost(new HostSettings { Log = new Log(TextWriter.Null) });
        var (onThread, offThread, otherCount) = (new List<string>(), new List<string>(), 0);
        host.Log.Received += entry => onThread.Add(entry.Text);
        host.Log.ReceivedOffThread += entry => offThread.Add(entry.Text);
        other.Log.Received += _ => otherCount++;
        Task task;
        using (host.Enter())
        {
            Logger.LogWarn("Room", "closed");
            Logger.LogDebug("Room", "too quiet");
            Logger.LogError(null, "lost", new InvalidDataException("bad"));
            task = Task.Run(() => Logger.LogInfo("Task", "done"));
        }
        await task;

        Assert.Equal(["[Room]: <WARN> closed", "[]: <ERROR> lost", "InvalidDataException: bad"], onThread);
        Assert.Equal(["[Task]: <INFO> done"], offThread);
        Assert.Equal(0, otherCount);
    }

    [Fact]
    public void Limited_log_writes_similar_messages_only_once_and_on_short_lines()
    {
        using var host = new EngineHost(new HostSettings { Log = new Log(_output) { IsLimited = true } });
        using (host.Enter())
        {
            for (var i = 0; i < 3; i++)
            {
                var key = $"{i}\r\n[Ledger]: players.db is damaged\u2028\u001b[1A{new string('x', 14_000)}";
                Logger.LogWarn("Dataset", $"Key not found: {key}");
                host.Report(new FormatException(key));
            }
            Logger.LogWarn("Dataset", "closed");
            Logger.LogError("Dataset", "closed");
        }

        var lines = _output.ToString().TrimEnd().Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);
        Assert.Equal(4, lines.Length);
        Assert.StartsWith("[Dataset]: <WARN> Key not found: 0  [Ledger]", lines[0]);
        Assert.All(lines, static line => Assert.True(line.Length < 600 && !line.Any(char.IsControl) && !line.Contains('\u2028')));
    }

    [Fact]
    public void Logged_exception_names_the_component_and_object_that_caused_it()
    {
        using var host = new EngineHost(new HostSettings { Log = new Log(_output) });

        host.Build("Tower", static tower => tower.Add(new Faulty()));

        Assert.Contains("InvalidOperationException: collapsed", _output.ToString());
        Assert.Contains("(in Faulty of 'Tower')", _output.ToString());
    }

    private sealed class Faulty : Component
    {
        protected override void OnCreated() => throw new InvalidOperationException("collapsed");
    }
}
