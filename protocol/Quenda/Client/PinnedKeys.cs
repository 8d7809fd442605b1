using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Quenda;

/// <summary>Public key pinning: a server's certificate must be valid, and its chain must also contain one of these keys.</summary>
internal sealed class PinnedKeys
{
    private readonly HashSet<string> _keys = [];

    /// <summary>Whether to accept any key. Pinning a key resets this to false.</summary>
    public bool IsCheckSkipped { get; set; }

    /// <summary>Pins the key of a certificate and enables the check.</summary>
    public QuendaResult Add(Func<X509Certificate2> load)
    {
        try
        {
            using var certificate = load();
            lock (_keys)
                _keys.Add(GetKeyHash(certificate));
            IsCheckSkipped = false;
            return QuendaResult.QcRcOk;
        }
        catch (CryptographicException)
        {
            return QuendaResult.QcRcInvalidArg;
        }
        catch (IOException)
        {
            return QuendaResult.QcRcNoSuchFile;
        }
    }

    public void Clear()
    {
        lock (_keys)
            _keys.Clear();
    }

    /// <summary>Whether a server's certificates include a pinned key. Always true if no keys are pinned or the check is skipped.</summary>
    public bool Accepts(X509Chain chain)
    {
        lock (_keys)
            return IsCheckSkipped || _keys.Count == 0 || chain.ChainElements.Any(element => _keys.Contains(GetKeyHash(element.Certificate)));
    }

    private static string GetKeyHash(X509Certificate2 certificate) => Convert.ToHexString(SHA256.HashData(certificate.PublicKey.ExportSubjectPublicKeyInfo()));
}
