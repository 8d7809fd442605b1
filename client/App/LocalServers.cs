using System.Diagnostics;
using System.Globalization;
using System.Net.Sockets;
using System.Reflection;

namespace Taloran.Client.App;

/// <summary>Starts the game's servers on this machine when they are wanted and nobody answers.</summary>
public static class LocalServers
{
    private static readonly TimeSpan Timeout = TimeSpan.FromSeconds(15);
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(50);

    /// <summary>Waits until servers answer that this game may have had to start; false when none do.</summary>
    /// <param name="program">The file of the game's program; the running one unless told otherwise.</param>
    public static async Task<bool> Ensure(ServerSettings settings, string? program = null)
    {
        if (await Answers(settings))
            return true;
        if (!settings.Starts || !settings.OnThisMachine)
            return false;
        // They are nobody's child: other windows may still play when this one has closed.
        using var servers = Process.Start(Describe(settings, program));
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < Timeout;)
        {
            await Task.Delay(Pause);
            if (await Answers(settings))
                return true;
        }
        return false;
    }

    private static async Task<bool> Answers(ServerSettings settings)
    {
        using var client = new TcpClient();
        try
        {
            await client.ConnectAsync(settings.Host, settings.Port);
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    private static ProcessStartInfo Describe(ServerSettings settings, string? program)
    {
        var start = new ProcessStartInfo(program ?? Environment.ProcessPath!) { UseShellExecute = false, CreateNoWindow = true };
        if (Path.GetFileNameWithoutExtension(start.FileName) == "dotnet")
            start.ArgumentList.Add(Assembly.GetEntryAssembly()!.Location);
        start.ArgumentList.Add("backend");
        start.ArgumentList.Add("--alone");
        start.Environment["TALORAN_SERVER_FOLDER"] = settings.Folder;
        start.Environment["TALORAN_SERVER_PORT"] = settings.Port.ToString(CultureInfo.InvariantCulture);
        return start;
    }
}
