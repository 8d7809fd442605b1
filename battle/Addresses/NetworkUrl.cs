namespace Taloran.Shared.Util;

/// <summary>A server address in the form "host:port". The port is optional.</summary>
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

    /// <summary>The port, or 0 if it is missing or not a number.</summary>
    public int Port { get; }
}
