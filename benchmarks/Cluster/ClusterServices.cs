using System.Diagnostics;
using System.Net;
using System.Net.Sockets;

namespace Taloran.Benchmarks.Cluster;

/// <summary>The NATS and etcd servers of a cluster, on free local ports.</summary>
internal sealed class ClusterServices : IDisposable
{
    private static readonly string? Nats = Find("nats-server");
    private static readonly string? Etcd = Find("etcd");

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("taloran-cluster-");
    private readonly int _natsPort = FindPort();
    private readonly int _etcdPort = FindPort();
    private readonly int _peerPort = FindPort();
    private Process _nats;
    private Process _etcd;

    public ClusterServices()
    {
        _nats = StartNats();
        _etcd = StartEtcd();
        WaitFor(_natsPort);
        WaitFor(_etcdPort);
    }

    /// <summary>Whether both servers are installed.</summary>
    public static bool Installed => Nats != null && Etcd != null;

    public string NatsUrl => $"nats://127.0.0.1:{_natsPort}";

    public string EtcdUrl => $"http://127.0.0.1:{_etcdPort}";

    /// <summary>Kills etcd, which has the list of servers, and restarts it with the same data.</summary>
    public void RestartEtcd()
    {
        Kill(_etcd);
        _etcd = StartEtcd();
        WaitFor(_etcdPort);
    }

    /// <summary>Runs a task while NATS, which carries the servers' calls, is down.</summary>
    public async Task RunWithoutNats(Func<Task> work)
    {
        Kill(_nats);
        try
        {
            await work();
        }
        finally
        {
            _nats = StartNats();
            WaitFor(_natsPort);
        }
    }

    public void Dispose()
    {
        Kill(_nats);
        Kill(_etcd);
        _folder.Delete(recursive: true);
    }

    /// <summary>Returns the first of two consecutive free ports. The account server needs both.</summary>
    public static int FindPort()
    {
        while (true)
        {
            // Avoids the ephemeral ports, because any program that opens a connection could take one of them before the server
            // does.
            var port = 2 * Random.Shared.Next(5_000, 16_000);
            if (IsFree(port) && IsFree(port + 1))
                return port;
        }
    }

    /// <summary>Waits until a program that has just been started accepts connections.</summary>
    public static void WaitFor(int port)
    {
        for (var attempt = 0; ; attempt++)
        {
            try
            {
                using var client = new TcpClient("127.0.0.1", port);
                return;
            }
            catch (SocketException) when (attempt < 200)
            {
                Thread.Sleep(50);
            }
        }
    }

    private static bool IsFree(int port)
    {
        using var listener = new TcpListener(IPAddress.Any, port);
        try
        {
            listener.Start();
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    private static string? Find(string program) => (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator)
        .Append("/usr/sbin").Select(folder => Path.Combine(folder, program)).FirstOrDefault(File.Exists);

    private static Process Start(string program, string arguments)
    {
        var process = Process.Start(new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true, RedirectStandardError = true })!;
        // Drains the output. Otherwise, a full pipe would block the servers.
        process.BeginOutputReadLine();
        process.BeginErrorReadLine();
        return process;
    }

    private static void Kill(Process process)
    {
        process.Kill();
        process.WaitForExit();
        process.Dispose();
    }

    private Process StartNats() => Start(Nats!, $"-a 127.0.0.1 -p {_natsPort}");

    private Process StartEtcd()
    {
        var peer = $"http://127.0.0.1:{_peerPort}";
        return Start(
            Etcd!,
            $"--name list --data-dir {_folder.FullName} --listen-client-urls {EtcdUrl} --advertise-client-urls {EtcdUrl} "
            + $"--listen-peer-urls {peer} --initial-advertise-peer-urls {peer} --initial-cluster list={peer}");
    }
}
