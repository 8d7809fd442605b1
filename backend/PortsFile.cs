namespace Taloran.Backend;

/// <summary>Tells games on this machine the ports of the servers whose players are in a folder, for as long as the servers run.</summary>
internal sealed class PortsFile : IDisposable
{
    private readonly string _file;

    public PortsFile(string folder, BackendServer server)
    {
        _file = Path.Combine(folder, "ports");
        // Nobody reads half of it.
        File.WriteAllText(_file + ".new", $"{server.Port} {server.WebPort}");
        File.Move(_file + ".new", _file, overwrite: true);
    }

    public void Dispose() => File.Delete(_file);
}
