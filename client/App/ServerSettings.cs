using Taloran.Shared.Util;

namespace Taloran.Client.App;

/// <summary>Where the game's servers are, and whether the game starts them itself.</summary>
/// <param name="Folder">Where servers on this machine keep their players.</param>
/// <param name="CertificateFile">What the servers must prove themselves by.</param>
/// <param name="Starts">Whether the game starts servers on this machine when none answer.</param>
public sealed record ServerSettings(string Host, int Port, string Folder, string CertificateFile, bool Starts)
{
    private const int DefaultPort = 3250;

    /// <summary>The port for everything that is asked over HTTPS.</summary>
    public int WebPort => Port + 1;

    public bool OnThisMachine => Host is "localhost" or "127.0.0.1";

    /// <summary>Reads the settings from environment variables; with none of them the game looks after itself.</summary>
    public static ServerSettings Read(Func<string, string?> variables)
    {
        var address = new NetworkUrl(variables("TALORAN_SERVER") ?? "localhost");
        var folder = variables("TALORAN_SERVER_FOLDER") ?? Path.Combine(
            Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "TaloranServer");
        return new ServerSettings(
            address.Host,
            address.Port == 0 ? DefaultPort : address.Port,
            folder,
            variables("TALORAN_SERVER_CERTIFICATE") ?? Path.Combine(folder, "ca_root.crt"),
            variables("TALORAN_SERVER_START") != "off");
    }
}
