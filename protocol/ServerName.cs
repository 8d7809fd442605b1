using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Taloran.Shared.Util;

/// <summary>Names servers by the key of their authority, which stays when they move to another machine.</summary>
public static class ServerName
{
    private const int Length = 32;

    public static string Of(X509Certificate2 authority) => Convert.ToHexStringLower(SHA256.HashData(authority.PublicKey.ExportSubjectPublicKeyInfo()))[..Length];
}
