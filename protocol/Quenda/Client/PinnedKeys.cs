using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Quenda;

/// <summary>Public key pinning: the server must show one of these keys, however good its certificate is otherwise.</summary>
internal sealed class PinnedKeys
{
    private readonly HashSet<string> _keys = [];

    /// <summary>Whether any key will do, as long as none is pinned.</summary>
    public bool IsCheckSkipped { get; set; }

    /// <summary>Pins the key of a certificate and has servers checked for it.</summary>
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

    /// <summary>Whether a server with these certificates is one of those meant.</summary>
    public bool Accepts(X509Chain chain)
    {
        lock (_keys)
            return IsCheckSkipped || _keys.Count == 0 || chain.ChainElements.Any(element => _keys.Contains(GetKeyHash(element.Certificate)));
    }

    private static string GetKeyHash(X509Certificate2 certificate) => Convert.ToHexString(SHA256.HashData(certificate.PublicKey.ExportSubjectPublicKeyInfo()));
}
