using Logging;

namespace Taloran.Backend.Tests;

public sealed class LogFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void New_log_file_keeps_the_previous_one_even_if_that_is_still_open()
    {
        var file = Path.Combine(_folder, "server.log");
        using (var log = new LogFile(file, 1000))
        using (var other = new LogFile(file, 1000))
        {
            log.WriteLine("the first run");
            // The second run writes to the log while the first one still has it open.
            other.WriteLine("the second run");
        }
        Assert.Equal(("the second run", "the first run"), (File.ReadAllText(file).Trim(), File.ReadAllText(file + ".old").Trim()));
    }

    [Fact]
    public void Log_file_has_a_maximum_size_and_keeps_its_latest_lines()
    {
        var file = Path.Combine(_folder, "server.log");
        using (var log = new LogFile(file, 1000))
        {
            for (var i = 0; i < 10_000; i++)
                log.WriteLine($"line {i}");
        }
        Assert.EndsWith("line 9999", File.ReadAllText(file).Trim(), StringComparison.Ordinal);
        Assert.All(Directory.GetFiles(_folder), static part => Assert.InRange(new FileInfo(part).Length, 1, 1100));
    }
}
