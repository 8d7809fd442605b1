using System.Diagnostics;
using System.Globalization;
using System.Text.RegularExpressions;
using Engine;

namespace Taloran.Benchmarks;

/// <summary>Starts the game for a new player and measures its start-up time and memory.</summary>
internal static partial class StartMeasurement
{
    private static readonly TimeSpan Timeout = TimeSpan.FromMinutes(1);
    private static readonly TimeSpan SettlingTime = TimeSpan.FromSeconds(10);

    /// <summary>
    /// Returns a line with the time to the first frame in milliseconds and the memory ten seconds later in megabytes. If the game
    /// exits before its first frame, returns its error messages instead.
    /// </summary>
    public static async Task<string> Run()
    {
        var data = Directory.CreateTempSubdirectory("benchmark-");
        using var game = Process.Start(new ProcessStartInfo("dotnet", [FindProgram()])
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            Environment = { ["XDG_DATA_HOME"] = data.FullName },
        })!;
        try
        {
            var errors = game.StandardError.ReadToEndAsync();
            using var timeout = new CancellationTokenSource(Timeout);
            while (await game.StandardOutput.ReadLineAsync(timeout.Token) is { } line)
            {
                if (FirstPicture().Match(line) is not { Success: true } match)
                    continue;
                // Drains the output. Otherwise, a full pipe would block the game.
                var rest = game.StandardOutput.ReadToEndAsync();
                await Task.Delay(SettlingTime);
                game.Refresh();
                var milliseconds = double.Parse(match.Groups[1].Value, CultureInfo.InvariantCulture) * 1000;
                return FormattableString.Invariant($"start_ms {milliseconds:0} memory_mb {game.WorkingSet64 / 1048576}");
            }
            return $"The game did not start: {(await errors).Trim()}";
        }
        finally
        {
            game.Kill(entireProcessTree: true);
            await game.WaitForExitAsync();
            data.Delete(recursive: true);
        }
    }

    /// <summary>Returns the path of the game that was built with the same configuration as this program.</summary>
    private static string FindProgram()
    {
        var own = new DirectoryInfo(AppContext.BaseDirectory);
        return Path.Combine(Path.GetDirectoryName(ContentFolder.Path)!, "game", "bin", own.Parent!.Name, own.Name, "Taloran.dll");
    }

    [GeneratedRegex(@"First picture after ([\d.]+) s")]
    private static partial Regex FirstPicture();
}
