/*
 * Fetches named configuration scopes from an ordered list of sources and converts them to typed
 * objects. Create assembles the sources: the service first, then the disk cache and the build's
 * own scopes where available. The initial request and the FromRemote methods go through
 * FetchAndCache, which queries only the service and keeps the raw scopes in _fetched, where Get
 * and GetByType find them without a request. FetchScopes, when called directly, returns its scopes
 * without changing _fetched. FetchFrom guards each query against errors and cancellation, and
 * Finish counts the outcome and queues the write to disk.
 */
using System.Collections.Specialized;
using Engine;
using Engine.Loop;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Configuration.Providers;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Configuration;

internal sealed class ConfigurationManager : IConfiguration, IDisposable
{
    private readonly EngineHost _host;
    private readonly ConfigurationOptions _options;
    private readonly IReadOnlyList<IConfigurationProvider> _providers;
    private readonly DiskCache? _cache;
    private readonly ConfigurationMetrics _metrics;
    private readonly IPlatformLogger _logger;
    private readonly CancellationTokenSource _shutdown = new();
    /// <summary>
    /// Raw scopes by name, written only by FetchAndCache and never removed, so after a failed
    /// request the last good values remain available.
    /// </summary>
    private readonly Dictionary<string, JObject> _fetched = [];

    /// <param name="providers">The sources, in the order in which they are queried.</param>
    /// <param name="cache">Stores the service's responses. Null if the build's key for it is invalid.</param>
    public ConfigurationManager(
        EngineHost host,
        ConfigurationOptions options,
        IReadOnlyList<IConfigurationProvider> providers,
        DiskCache? cache,
        ConfigurationMetrics metrics,
        IPlatformLogger logger)
    {
        _host = host;
        _options = options;
        _providers = providers;
        _cache = cache;
        _metrics = metrics;
        _logger = logger;
        // The initial request is not awaited, so the constructor can return before any scope has
        // arrived. Until then, Get returns the caller's default.
        if (options.DisableFetchOnInit)
            options.Initialized.Raise(Result.Success);
        else
            FetchAtStart().Detach();
    }

    public static ConfigurationManager Create(OrvalisPlatform platform, ConfigurationOptions options)
    {
        var (host, identification, logger, clock) = (platform.Host, platform.Identification, platform.Logger, platform.Host.Settings.Clock);
        var environment = platform.Environment.ToLowercaseString();
        // The order is the priority: a later source is only asked for scopes that the earlier ones
        // did not provide, so the service wins over the cache, and the cache over the build.
        List<IConfigurationProvider> providers =
            [new RemoteConfigurationProvider(host.Web, platform.NetworkClient, identification, platform.DeviceInfo, logger, clock)];
        // The folder depends on the environment and the account, so a manager's cache belongs to
        // the account that was current when Create ran.
        var cache = DiskCache.Open(
            Path.Combine(host.DataFolder, "configuration-data", environment, identification.Player.AccountId),
            platform.StoragePath,
            identification.GameVersion,
            logger);
        if (cache != null)
            providers.Add(new DiskCacheProvider(cache, logger, clock));
        if (ConfigurationManagerSettings.Load(host.Resources).GetConfigsFolderPathFromResources(environment) is { } folder)
            providers.Add(new BuildConfigurationProvider(host.Resources, folder, logger, clock));
        return new ConfigurationManager(host, options, providers, cache, new ConfigurationMetrics(platform.Telemetry.Metrics), logger);
    }

    public T? Get<T>(T? defaultConfig = default, string? scope = null) => GetByType(typeof(T), defaultConfig, scope).Config is T config ? config : default;

    /// <summary>
    /// IsFound is false both if the scope was never fetched and if its conversion fails; the
    /// default is returned in both cases. The conversion runs again on every call, so frequent
    /// callers should keep the result.
    /// </summary>
    public (object? Config, bool IsFound) GetByType(Type type, object? defaultConfig = null, string? scope = null)
    {
        var name = GetScopeName(scope);
        if (!_fetched.TryGetValue(name, out var fetched))
            return (defaultConfig, false);
        try
        {
            return (fetched.ToObject(type, PlatformJson.Reader), true);
        }
        catch (Exception error)
        {
            _logger.LogError(error, $"Failed to deserialize cached configuration of scope '{name}'. Returning default config.");
            return (defaultConfig, false);
        }
    }

    public async Task<Result<T?>> FetchFromRemote<T>(string? scope = null, NameValueCollection? appFilters = null)
    {
        var name = GetScopeName(scope);
        var result = await FetchAndCache([name], appFilters);
        // Parse returns the type's default if the conversion fails, so a successful result does
        // not prove that the scope matched T.
        return result.IsSuccessful ? Result<T?>.Success(result.Value.GetConfigScope(name)!.Parse<T>()) : Result<T?>.Error(result.Exception);
    }

    public async Task<Result> FetchManyFromRemote(IReadOnlyList<string>? scopes = null, NameValueCollection? appFilters = null)
    {
        // Null and an empty list mean the default scope here, whereas FetchScopes reports both as
        // an error.
        var result = await FetchAndCache(scopes is { Count: > 0 } ? scopes : [GetScopeName(null)], appFilters);
        return result.IsSuccessful ? Result.Success : Result.Error(result.Exception);
    }

    public async Task<Result<Scopes>> FetchScopes(IReadOnlyList<string> scopes, GetScopesArguments args)
    {
        if (FindError(scopes) is { } error)
            return error;
        var response = new GetScopesResponse();
        // Two lists from here on: missing shrinks with each source, while scopes stays complete,
        // because Finish needs the number of requested names.
        var missing = scopes = ReplaceNulls(scopes);
        foreach (var provider in _providers)
        {
            response.Merge(await FetchFrom(provider, missing, args));
            // If A, B and C are requested and the service provides only A, the next source is
            // asked for B and C. Once nothing is missing, the remaining sources are not queried.
            missing = [.. missing.Where(name => !response.Scopes.ContainsKey(name)).Distinct()];
            if (missing.Count == 0)
                break;
        }
        return Finish(response, scopes.Count, args);
    }

    public async Task<Result<Scopes>> FetchScopes(IReadOnlyList<string> scopes, ConfigSource configSource, GetScopesArguments args)
    {
        if (FindError(scopes) is { } error)
            return error;
        // The cache and the build's scopes are optional, so even a valid source may have no
        // provider.
        if (_providers.FirstOrDefault(provider => provider.ConfigSource == configSource) is not { } provider)
        {
            _logger.WithField("config_source", configSource).LogError("[ConfigurationManager] Provider not found");
            return CreateError(ConfigurationErrorType.ProviderNotFound, $"[ConfigurationManager] Provider {configSource} not found");
        }
        // Null tells the metrics that the service was not queried. Otherwise, each read from a
        // file would count as a failed request.
        return Finish(await FetchFrom(provider, ReplaceNulls(scopes), args), configSource == ConfigSource.Remote ? scopes.Count : null, args);
    }

    /// <summary>
    /// Goes through the cache's queue, so the folder is not deleted while an earlier write is still
    /// using it.
    /// </summary>
    public Task CleanDiskCache() => _cache == null ? Task.CompletedTask : _cache.Enqueue(_cache.Clean);

    /// <summary>Cancels all pending calls. Responses that arrive later are ignored.</summary>
    public void Dispose() => _shutdown.Cancel();

    /// <summary>
    /// Takes the first name that is neither null nor empty: the argument, then the option, then the
    /// constant.
    /// </summary>
    private string GetScopeName(string? scope) =>
        new[] { scope, _options.DefaultScope }.FirstOrDefault(static name => !string.IsNullOrEmpty(name)) ?? ConfigurationConstants.ScopeDefault;

    /// <summary>
    /// Initialized also receives failed results. If Dispose cancels the request, however, the await
    /// throws and Initialized is not raised.
    /// </summary>
    private async Task FetchAtStart()
    {
        var result = await FetchManyFromRemote();
        _options.Initialized.Raise(result);
    }

    private async Task<Result<Scopes>> FetchAndCache(IReadOnlyList<string> scopes, NameValueCollection? appFilters)
    {
        // These scopes stay in memory only. The disk cache is filled by direct calls of
        // FetchScopes that leave saving enabled.
        var result = await FetchScopes(scopes, ConfigSource.Remote, new GetScopesArguments { SaveInDiskDisabled = true, AppFilters = appFilters });
        if (!result.IsSuccessful)
            _logger.LogWarning(result.Exception!.ToString());
        else
        {
            // Replaces each received scope as a whole, without merging. Scopes that are not in the
            // response keep their earlier content.
            foreach (var name in result.Value.ScopesFound)
                _fetched[name] = result.Value.GetConfigScope(name)!.RawScope;
        }
        return result;
    }

    /// <summary>
    /// Must run before ReplaceNulls, which would throw on a null list. Null names inside a list
    /// pass this check.
    /// </summary>
    private Result<Scopes>? FindError(IReadOnlyList<string>? scopes)
    {
        if (scopes is { Count: > 0 })
            return null;
        _logger.LogError("[ConfigurationManager] Scopes Cannot be null or empty");
        return CreateError(ConfigurationErrorType.InvalidScopeArgument, "[ConfigurationManager] Scopes Cannot be null or empty");
    }

    /// <summary>Replaces null with an empty name, which no scope has.</summary>
    private static IReadOnlyList<string> ReplaceNulls(IReadOnlyList<string> scopes) => [.. scopes.Select(static name => name ?? "")];

    private static Result<Scopes> CreateError(ConfigurationErrorType type, string message) => Result<Scopes>.Error(new Exception($"[{type}:'{message}']"));

    /// <summary>Queries one source. Only the service has a timeout, because the other sources just read files.</summary>
    private async Task<GetScopesResponse> FetchFrom(IConfigurationProvider provider, IReadOnlyList<string> scopes, GetScopesArguments args)
    {
        using var cancellation = CancellationTokenSource.CreateLinkedTokenSource(_shutdown.Token, args.CancellationToken);
        // Turns an exception from a source into an error entry, so that FetchScopes can go on to
        // the next source. Cancellation is let through and reaches the caller as an exception.
        try
        {
            var fetching = provider.GetScopes(scopes, args);
            // WaitAsync only ends the waiting on cancellation; the source's own task may still run
            // to its end.
            if (provider.ConfigSource != ConfigSource.Remote)
                return await fetching.WaitAsync(cancellation.Token);
            var seconds = args.TimeoutInSeconds ?? _options.DefaultTimeoutInSeconds;
            // The delay is in milliseconds, so the default of 3 seconds gives 3000.
            var first = await Task.WhenAny(fetching, _host.Delay(seconds * 1000, cancellation.Token));
            // Cancellation also ends the delay, so without this check it would look like a
            // timeout. The check must come before Cancel, after which it would throw every time.
            cancellation.Token.ThrowIfCancellationRequested();
            // Stops the delay if the response came first.
            cancellation.Cancel();
            // Awaiting the finished task again returns its result, or rethrows its exception for
            // the catch below. After a timeout, a late response is ignored.
            return first == fetching ? await fetching : Fail(provider, ConfigurationErrorType.TimeoutException, $"No response within {seconds} seconds");
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            return Fail(provider, ConfigurationErrorType.UnexpectedException, $"Unexpected Exception: {error.Message}");
        }
    }

    private static GetScopesResponse Fail(IConfigurationProvider provider, ConfigurationErrorType type, string message)
    {
        var response = new GetScopesResponse();
        response.Fail(provider.ConfigSource, type, message);
        return response;
    }

    private Result<Scopes> Finish(GetScopesResponse response, int? requested, GetScopesArguments args)
    {
        _metrics.Count(response, requested);
        // Only scopes from the service are stored, so content from the build never enters the
        // cache. ToList fixes the selection now, because the write runs later on another thread.
        var received = response.Scopes.Values.Where(static scope => scope.ConfigSource == ConfigSource.Remote).ToList();
        // The write is queued but not awaited, so the caller does not wait for the disk.
        if (_cache is { } cache && !args.SaveInDiskDisabled && received.Count > 0)
            cache.Enqueue(() => cache.Write(received)).Detach();
        return response.ToResult();
    }
}
