using System.Net;
using Engine.Services;
using Taloran.Server;

namespace Taloran.Backend;

/// <summary>The settings of the account server, with their defaults.</summary>
public sealed record BackendSettings
{
    public const int DefaultPort = 3250;

    // The write-ahead log alone can take up about 40 MB of this.
    private const long DefaultReservedDiskBytes = 100_000_000;

    private readonly long? _reservedDiskBytes;

    /// <summary>The folder for the player database and the server's keys.</summary>
    public required string Folder { get; init; }

    /// <summary>
    /// The port for game connections. If you set it in code, also set <see cref="WebPort"/>. Only <see cref="Read"/> does that
    /// automatically.
    /// </summary>
    public int Port { get; init; } = DefaultPort;

    public int WebPort { get; init; } = DefaultPort + 1;

    /// <summary>Whether other computers can connect too.</summary>
    public bool AcceptsRemotePlayers { get; init; } = true;

    /// <summary>The disk space that is reserved for existing players. By default, this is 0 if other computers cannot connect.</summary>
    public long ReservedDiskBytes
    {
        get => _reservedDiskBytes ?? (AcceptsRemotePlayers ? DefaultReservedDiskBytes : 0);
        init => _reservedDiskBytes = value;
    }

    /// <summary>Whether to create test logins and accept logins that cannot be verified.</summary>
    public bool Development { get; init; }

    /// <summary>How many battles between players can run in this process at the same time. All other players fight bots.</summary>
    public int MaxBattles { get; init; } = 400;

    /// <summary>How to find battle servers on other computers. If this is null, battles run in this process.</summary>
    public Defines? Cluster { get; init; }

    /// <summary>Reads the settings from environment variables. Throws if one of them is invalid.</summary>
    /// <param name="port">The default port, or 0 for any free port.</param>
    public static BackendSettings Read(Func<string, string?> variables, int port = DefaultPort)
    {
        var defines = new Defines(variables);
        port = defines.GetInt("TALORAN_SERVER_PORT", port);
        // The next number is the web port, so it must be valid too.
        if (port is < 0 or >= IPEndPoint.MaxPort)
            throw new FormatException($"The variable TALORAN_SERVER_PORT must be a number from 0 to {IPEndPoint.MaxPort - 1}, not {port}.");
        return new BackendSettings
        {
            Folder = ReadFolder(variables),
            Port = port,
            WebPort = port == 0 ? 0 : port + 1,
            Development = defines.GetInt("TALORAN_DEVELOPMENT", 0) == 1,
            MaxBattles = defines.GetInt("TALORAN_BATTLES", 400),
            Cluster = variables("NATS_URL") == null ? null : defines,
        };
    }

    /// <summary>Returns the folder for the player database and the server's keys.</summary>
    public static string ReadFolder(Func<string, string?> variables) => variables("TALORAN_SERVER_FOLDER") ?? UserFolder.Of("TaloranServer");
}
