using System.Security.Cryptography;
using System.Text;

namespace Taloran.Backend.Accounts;

/// <summary>Verifies logins at other services. Here such a service is a stand-in, which signs the tokens of its test users (HMAC).</summary>
public sealed class LoginVerifier
{
    // An ephemeral key: tokens are fetched right before they are used, so they need not outlive the process.
    private readonly byte[] _key = RandomNumberGenerator.GetBytes(32);

    /// <summary>Lets a test user sign in.</summary>
    public string CreateToken(string provider, string user) =>
        Convert.ToHexStringLower(HMACSHA256.HashData(_key, Encoding.UTF8.GetBytes($"{provider.Length}:{provider}{user}")));

    /// <summary>Refuses whoever cannot prove a login.</summary>
    public void Verify(string provider, string user, string token)
    {
        if (!CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(CreateToken(provider, user)), Encoding.UTF8.GetBytes(token)))
            throw ApiException.Unauthorized("unknown login");
    }
}
