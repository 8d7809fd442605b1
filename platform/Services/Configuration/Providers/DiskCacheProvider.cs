/*
 * Answers requests for scopes from the files in the disk cache, on a thread pool thread so that
 * the caller does not block on the disk. One response collects the results for the names that are
 * not blank. Read turns exceptions from the cache into typed errors, so one bad file does not stop
 * the others.
 */
namespace Orvalis.Platform.Configuration.Providers;

/// <summary>Earlier responses from the configuration service.</summary>
internal sealed class DiskCacheProvider(DiskCache cache, IPlatformLogger logger, TimeProvider clock) : IConfigurationProvider
{
    public ConfigSource ConfigSource => ConfigSource.DiskCache;

    public Task<GetScopesResponse> GetScopes(IReadOnlyList<string> scopes, GetScopesArguments args) => Task.Run(() =>
    {
        var found = new GetScopesResponse();
        if (!cache.Exists)
        {
            // One error without a scope name stands for the whole request, because no file can be
            // read without the directory.
            found.Fail(ConfigSource, ConfigurationErrorType.DirectoryNotFound, "Directory Not Found");
            return found;
        }
        foreach (var name in scopes.Where(static name => !string.IsNullOrWhiteSpace(name)))
            Read(name, found);
        return found;
    });

    private void Read(string name, GetScopesResponse found)
    {
        try
        {
            // The timestamp is the time of this read, not the time at which the service sent the
            // response.
            found.Add(new ConfigScope(name, cache.Read(name), ConfigSource, clock.GetUtcNow().ToUnixTimeSeconds()));
            logger.LogInfo($"[Configuration][Source=DiskCache] scope '{name}' found.");
        }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException)
        {
            found.Fail(ConfigSource, ConfigurationErrorType.FileNotFound, $"File not found. FileName:{name}", name);
        }
        catch (StaleException)
        {
            found.Fail(ConfigSource, ConfigurationErrorType.GameVersionDoesNotMatch, $"Scope '{name}' found but the game version does not match. To be deleted.", name);
        }
        catch (Exception error)
        {
            // Keeps the file, which a later response from the service can replace.
            found.Fail(ConfigSource, ConfigurationErrorType.DeserializationFailedOnDiskCache, $"Scope '{name}' deserialization Failed. Exception: {error}", name);
        }
    }
}
