using Engine.Services;

namespace Taloran.Backend;

/// <summary>Tells games on this machine the ports of the servers whose players are in a folder, for as long as the servers run.</summary>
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
