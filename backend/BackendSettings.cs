using System.Net;
using Engine.Services;
using Taloran.Server;

namespace Taloran.Backend;

/// <summary>How the game's servers run; every value comes from the environment or has a sensible default.</summary>
public sealed record BackendSettings
{
    public const int DefaultPort = 3250;

    // What is saved lies twice on the disk for a while, 40 MB at most.
    private const long DefaultReservedDiskBytes = 100_000_000;

    private readonly long? _reservedDiskBytes;

    /// <summary>Where players and keys are kept.</summary>
    public required string Folder { get; init; }

    /// <summary>Where games connect to. The web port is the next one.</summary>
    public int Port { get; init; } = DefaultPort;

    public int WebPort { get; init; } = DefaultPort + 1;

    /// <summary>Whether others in the network may connect too.</summary>
    public bool AcceptsRemotePlayers { get; init; } = true;

    /// <summary>How many bytes of the disk are for those who play already. Who plays alone may use all that there is.</summary>
    public long ReservedDiskBytes
    {
        get => _reservedDiskBytes ?? (AcceptsRemotePlayers ? DefaultReservedDiskBytes : 0);
        init => _reservedDiskBytes = value;
    }

    /// <summary>Whether logins are accepted that nobody can check.</summary>
    public bool Development { get; init; }

    /// <summary>How many battles between players may take place here at once; all others fight bots.</summary>
    public int MaxBattles { get; init; } = 400;

    /// <summary>How to find battle servers on other machines; without it battles take place here.</summary>
    public Defines? Cluster { get; init; }

    /// <summary>Reads the settings from environment variables; fails when one makes no sense.</summary>
    /// <param name="port">The port without a variable that names one; 0 for any.</param>
    public static BackendSettings Read(Func<string, string?> variables, int port = DefaultPort)
    {
        var defines = new Defines(variables);
        port = defines.GetInt("TALORAN_SERVER_PORT", port);
        // The next one must be a port too.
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

    /// <summary>Reads where players and keys are kept.</summary>
    public static string ReadFolder(Func<string, string?> variables) => variables("TALORAN_SERVER_FOLDER") ?? UserFolder.Of("TaloranServer");
}
