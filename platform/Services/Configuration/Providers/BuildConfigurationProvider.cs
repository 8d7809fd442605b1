/*
 * Turns JSON text from the game's resources into scopes, one resource for each requested name that
 * is not blank. A missing or malformed resource becomes an error in the same response, and the
 * loop goes on with the next name. The work is done before the method returns, so the task it
 * hands back is already complete.
 */
using Engine.Services;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Orvalis.Platform.Configuration.Providers;

/// <summary>The fallback: scopes that ship with the game, each in a plain JSON file.</summary>
internal sealed class BuildConfigurationProvider(Resources resources, string folder, IPlatformLogger logger, TimeProvider clock) : IConfigurationProvider
{
    public ConfigSource ConfigSource => ConfigSource.EngineJsonFiles;

    public Task<GetScopesResponse> GetScopes(IReadOnlyList<string> scopes, GetScopesArguments args)
    {
        var found = new GetScopesResponse();
        foreach (var name in scopes.Where(static name => !string.IsNullOrWhiteSpace(name)))
        {
            if (resources.ReadText($"{folder}/{name}") is not { } text)
            {
                found.Fail(ConfigSource, ConfigurationErrorType.FileNotFound, $"File not found. FileName:{name}.json", name);
                continue;
            }
            try
            {
                // Date parsing is off so that strings that look like dates stay the text that was
                // shipped. JObject.Load throws a JsonException if the root is not an object, so an
                // array also ends in the catch.
                using var reader = new JsonTextReader(new StringReader(text)) { DateParseHandling = DateParseHandling.None };
                found.Add(new ConfigScope(name, JObject.Load(reader), ConfigSource, clock.GetUtcNow().ToUnixTimeSeconds()));
                logger.LogInfo($"[Configuration][Source=EngineJsonFiles] scope '{name}' found");
            }
            catch (JsonException error)
            {
                found.Fail(ConfigSource, ConfigurationErrorType.DeserializationFailedOnEngineJsonFile, $"Scope '{name}' deserialization Failed. Exception: {error}", name);
            }
        }
        return Task.FromResult(found);
    }
}
