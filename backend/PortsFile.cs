using Engine.Services;

namespace Taloran.Backend;

/// <summary>Tells local clients the ports of the server that uses a folder. The file exists while the server is running.</summary>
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
