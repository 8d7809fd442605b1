using System.IO.Pipes;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Engine.Loop;
using Logging;

namespace Qel.Modules.Device;

/// <summary>
/// Sends links to a running game. A desktop starts the game again for each link. The new program then passes the link to the game that
/// is already running with the same data folder. Only programs of the same user can connect.
/// </summary>
public static class LinkPipe
{
    private const int MaxLinkLength = 2048;
    private const int ConnectTimeoutMilliseconds = 100;

    /// <summary>Sends a link to the game that is already running. Returns false if no game accepts links.</summary>
    public static bool TrySend(string dataFolder, string link)
    {
        try
        {
            using var pipe = new NamedPipeClientStream(".", GetPipeName(dataFolder), PipeDirection.Out, PipeOptions.CurrentUserOnly);
            pipe.Connect(ConnectTimeoutMilliseconds);
            pipe.Write(Encoding.UTF8.GetBytes(link));
            return true;
        }
        catch (Exception error) when (error is TimeoutException or IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    /// <summary>Passes links from other programs to the host's main thread until the token is cancelled or the pipe fails.</summary>
    internal static void Listen(EngineHost host, Action<string> receive, CancellationToken token) => Task.Run(
        async () =>
        {
            try
            {
                while (true)
                {
                    var link = await Receive(GetPipeName(host.DataFolder), token);
                    host.Post(() => receive(link));
                }
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                host.Log.Write(LogKind.Warning, $"Links opened in other programs will start a second copy of the game: {error.Message}");
            }
        },
        token).Detach();

    private static async Task<string> Receive(string name, CancellationToken token)
    {
        await using var pipe = new NamedPipeServerStream(
            name,
            PipeDirection.In,
            NamedPipeServerStream.MaxAllowedServerInstances,
            PipeTransmissionMode.Byte,
            PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
        await pipe.WaitForConnectionAsync(token);
        var text = new byte[MaxLinkLength];
        var length = await pipe.ReadAtLeastAsync(text, text.Length, throwOnEndOfStream: false, token);
        return Encoding.UTF8.GetString(text, 0, length);
    }

    private static string GetPipeName(string dataFolder)
    {
        var hash = SHA256.HashData(Encoding.UTF8.GetBytes(Path.GetFullPath(dataFolder)));
        return $"game-links-{Convert.ToHexStringLower(hash)[..16]}";
    }
}
