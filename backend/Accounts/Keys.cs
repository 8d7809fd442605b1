using System.Security.Cryptography;
using System.Text;

namespace Taloran.Backend.Accounts;

/// <summary>Under which names records are kept. Tokens are only kept as hashes.</summary>
internal static class Keys
{
    public static string Account(string id) => "account/" + id;

    public static string Battles(string id) => "battles/" + id;

    public static string Token(string token) => "token/" + Hash(token);

    public static string Login(string provider, string user) => $"login/{provider}/{user}";

    public static string Order(string id) => "order/" + Hash(id);

    public static string Hash(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)));
}
