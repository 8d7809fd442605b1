using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Taloran.Benchmarks.Accounts;

namespace Taloran.Backend.Tests;

public sealed class CertificateTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    /// <summary>
    /// Each case is an existing CA, with its validity in days from now. The server's clock may have been wrong when the CA was
    /// created. Null stands for a damaged key.
    /// </summary>
    [Theory]
    [InlineData(-0.99, 7300, true)]
    [InlineData(1095.0, 8400, false)]
    [InlineData(-20_000.0, -12_700, false)]
    [InlineData(null, 0, false)]
    public void Unusable_CA_is_replaced_so_that_clients_can_trust_the_server(double? from, double to, bool isKept)
    {
        var (publicFile, keyFile) = (Path.Combine(_folder, "ca_root.crt"), Path.Combine(_folder, "ca_root.key"));
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var request = new CertificateRequest("CN=old", key, HashAlgorithmName.SHA256);
        request.CertificateExtensions.Add(new X509BasicConstraintsExtension(true, true, 0, true));
        using var old = request.CreateSelfSigned(DateTimeOffset.Now.AddDays(from ?? -1), DateTimeOffset.Now.AddDays(from == null ? 1 : to));
        File.WriteAllText(keyFile, from == null ? "damaged" : key.ExportPkcs8PrivateKeyPem());
        File.WriteAllText(publicFile, old.ExportCertificatePem());

        foreach (var _ in (int[])[1, 2])
        {
            using var certificate = Certificates.Create(_folder);
            using var chain = new X509Chain { ChainPolicy = DeviceConnection.CreateTrustPolicy(publicFile) };
            Assert.True(chain.Build(certificate), string.Join(' ', chain.ChainStatus.Select(static status => status.StatusInformation)));
            Assert.Equal(isKept, chain.ChainElements[^1].Certificate.Equals(old));
            // Clients find their account by this key, so it must stay the same.
            Assert.Equal(from != null, chain.ChainElements[^1].Certificate.GetPublicKey().SequenceEqual(old.GetPublicKey()));
            // A player's clock may be wrong too.
            chain.ChainPolicy.VerificationTime = isKept ? DateTime.Now.AddHours(-23) : new DateTime(1971, 1, 1);
            Assert.True(chain.Build(certificate));
        }
    }
}
