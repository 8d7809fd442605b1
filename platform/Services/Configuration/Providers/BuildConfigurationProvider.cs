using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Orvalis.Platform.Configuration.Providers;

/// <summary>Serves scopes that the game was shipped with, each a file of bare JSON.</summary>
internal sealed class BuildConfigurationProvider(string folder, IPlatformLogger logger, TimeProvider clock) : IConfigurationProvider
{
    public ConfigSource ConfigSource => ConfigSource.EngineJsonFiles;

    public async Task<GetScopesResponse> GetScopes(IReadOnlyList<string> scopes, GetScopesArguments args)
    {
        var found = new GetScopesResponse();
        foreach (var name in scopes.Where(static name => !string.IsNullOrWhiteSpace(name)))
        {
            var file = $"{name}.json";
            try
            {
                using var reader = new JsonTextReader(File.OpenText(Path.Combine(folder, file))) { DateParseHandling = DateParseHandling.None };
                found.Add(new ConfigScope(name, await JObject.LoadAsync(reader), ConfigSource, clock.GetUtcNow().ToUnixTimeSeconds()));
                logger.LogInfo($"[Configuration][Source=EngineJsonFiles] scope '{name}' found");
            }
            catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException)
            {
                found.Fail(ConfigSource, ConfigurationErrorType.FileNotFound, $"File not found. FileName:{file}", name);
            }
            catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
            {
                found.Fail(ConfigSource, ConfigurationErrorType.DeserializationFailedOnEngineJsonFile, $"Scope '{name}' deserialization Failed. Exception: {error}", name);
            }
        }
        return found;
    }
}
