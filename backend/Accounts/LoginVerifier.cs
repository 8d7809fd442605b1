using System.Security.Cryptography;
using System.Text;

namespace Taloran.Backend.Accounts;

/// <summary>Verifies logins at external services. The server simulates these services and signs the tokens of their test users (HMAC).</summary>
public sealed class LoginVerifier
{
    // Changes when the server restarts. A client whose token is then rejected logs out, and requests a new token at the next attempt.
    private readonly byte[] _key = RandomNumberGenerator.GetBytes(32);

    /// <summary>Creates a login token for a test user.</summary>
    public string CreateToken(string provider, string user) =>
        Convert.ToHexStringLower(HMACSHA256.HashData(_key, Encoding.UTF8.GetBytes($"{provider.Length}:{provider}{user}")));

    /// <summary>Throws if the token does not prove the login.</summary>
    public void Verify(string provider, string user, string token)
    {
        if (!CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(CreateToken(provider, user)), Encoding.UTF8.GetBytes(token)))
            throw ApiException.Unauthorized("unknown login");
    }
}
