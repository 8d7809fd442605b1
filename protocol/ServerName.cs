using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Taloran.Shared.Util;

/// <summary>
/// Derives the name of a server from the key of its certificate authority (CA). The name stays the same when the server moves to
/// another computer.
/// </summary>
public static class ServerName
{
    private const int Length = 32;

    public static string Of(X509Certificate2 authority) =>
        Convert.ToHexStringLower(SHA256.HashData(authority.PublicKey.ExportSubjectPublicKeyInfo()))[..Length];
}
