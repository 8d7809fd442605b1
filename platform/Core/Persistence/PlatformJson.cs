using Engine.Services;
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace Orvalis.Platform.Persistence;

/// <summary>The JSON of the platform's services and files: names begin with a small letter, so that records need not spell them out.</summary>
internal static class PlatformJson
{
    private static readonly DefaultContractResolver CamelCase = new() { NamingStrategy = new CamelCaseNamingStrategy() };

    /// <summary>Texts that look like dates are handed on as they came, and what is null keeps a record's own default.</summary>
    public static readonly JsonSerializerSettings Settings = new()
    {
        ContractResolver = CamelCase,
        DateParseHandling = DateParseHandling.None,
        NullValueHandling = NullValueHandling.Ignore,
    };

    /// <summary>Reads what services answer: where a record needs something that is not there, the answer counts as unreadable, so that nobody meets the gap later.</summary>
    public static readonly JsonSerializerSettings Answers = new(Settings) { ContractResolver = new CompleteRecords { NamingStrategy = new CamelCaseNamingStrategy() } };

    public static readonly JsonSerializer Reader = JsonSerializer.Create(Settings);

    /// <summary>Writes bodies of requests; services want to see what is not there.</summary>
    public static readonly JsonSerializer Writer = new() { ContractResolver = CamelCase };

    /// <summary>Reads an answer that came as a text, or null when it cannot be read.</summary>
    public static T? ReadAnswer<T>(string text) where T : class
    {
        try
        {
            return JsonConvert.DeserializeObject<T>(text, Answers);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
