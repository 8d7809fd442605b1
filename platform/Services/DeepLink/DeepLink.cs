using Newtonsoft.Json;

namespace Orvalis.Platform;

/// <summary>A link into the game, with what its maker wants the game to know.</summary>
public sealed record DeepLink(string ActionId, string ShortId, string CreatorAccountId, string Domain, string ShortLink, string PayloadString, int ExpirationTimestamp)
{
    public T? Payload<T>() => JsonConvert.DeserializeObject<T>(PayloadString);
}
