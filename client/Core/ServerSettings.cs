using Taloran.Shared.Util;

namespace Taloran.Client.App;

/// <summary>Where servers are.</summary>
/// <param name="WebPort">The port for everything that is asked over HTTPS.</param>
public sealed record ServerAddress(string Host, int Port, int WebPort);

/// <summary>Which servers the game plays on.</summary>
/// <param name="Address">Where they are, or null for those of this machine, which the game starts itself.</param>
/// <param name="Folder">Where servers on this machine keep their players.</param>
/// <param name="CertificateFile">What the servers must prove themselves by.</param>
public sealed record ServerSettings(ServerAddress? Address, string Folder, string CertificateFile)
{
    /// <summary>Reads the settings from environment variables; with none of them the game looks after itself.</summary>
    public static ServerSettings Read(Func<string, string?> variables)
    {
        var folder = variables("TALORAN_SERVER_FOLDER") ?? Path.Combine(
            Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "TaloranServer");
        ServerAddress? address = null;
        if (variables("TALORAN_SERVER") is { Length: > 0 } text)
        {
            var url = new NetworkUrl(text);
            var port = url.Port == 0 ? Environments.Env.MetagamePort : url.Port;
            address = new ServerAddress(url.Host, port, port + 1);
        }
        return new ServerSettings(address, folder, variables("TALORAN_SERVER_CERTIFICATE") ?? Path.Combine(folder, Environments.Env.TlsCrt));
    }
}
