using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace Orvalis.Platform;

/// <summary>A link that opens the game and carries data for it.</summary>
[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
public sealed record DeepLink(
    string ActionId = "",
    string ShortId = "",
    string CreatorAccountId = "",
    string Domain = "",
    string ShortLink = "",
    [property: JsonProperty("payload")] string PayloadString = "",
    int ExpirationTimestamp = 0)
{
    public T? Payload<T>() => JsonConvert.DeserializeObject<T>(PayloadString);
}
