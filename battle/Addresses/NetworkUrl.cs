namespace Taloran.Shared.Util;

/// <summary>A server's address, written like "host:port".</summary>
public readonly record struct NetworkUrl
{
    public NetworkUrl(string? address)
    {
        if (address == null)
            throw new ArgumentException("Invalid address.");
        var parts = address.Split(':');
        Host = parts[0];
        if (parts.Length > 1 && int.TryParse(parts[1], out var port))
            Port = port;
    }

    public string Host { get; }

    /// <summary>The port; 0 when the address names none.</summary>
    public int Port { get; }
}
