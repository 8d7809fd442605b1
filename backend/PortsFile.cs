using Engine.Services;

namespace Taloran.Backend;

/// <summary>Tells local clients the ports of the server that uses a folder. The file is deleted when the server stops.</summary>
internal sealed class PortsFile : IDisposable
{
    private readonly string _file;

    public PortsFile(string folder, BackendServer server)
    {
        _file = Path.Combine(folder, "ports");
        SafeFile.Write(_file, $"{server.Port} {server.WebPort}");
    }

    public void Dispose() => SafeFile.Delete(_file);
}
