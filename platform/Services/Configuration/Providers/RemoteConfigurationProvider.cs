/*
 * Asks the configuration service for scopes in a single GET request and sorts its answer into
 * scopes and errors. CreateQuery describes the game, the player and the device and adds the wanted
 * names, and the static endpoint turns that collection into query parameters. GetScopes then
 * checks the outcome from the outside in: request error, unreadable body, missing list, and only
 * then the single scopes in AddScopes. A partial answer therefore still yields the scopes that it
 * has.
 */
using System.Collections.Specialized;
using System.Globalization;
using Engine.Services;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Configuration.Providers;

/// <summary>The configuration service, which takes the player and the device into account.</summary>
internal sealed class RemoteConfigurationProvider(
    IWebClient web,
    IPlatformNetworking networking,
    IPlatformIdentification identification,
    IPlatformDeviceInfo device,
    IPlatformLogger logger,
    TimeProvider clock)
    : IConfigurationProvider
{
    /// <summary>
    /// Yields a pair for each value, not for each name: configurationScopes with the values a and b
    /// becomes two parameters. GetValues returns null for a name without values, which then adds
    /// nothing.
    /// </summary>
    private static readonly Endpoint<NameValueCollection, Response> Configurations = Endpoint.Get<NameValueCollection, Response>(
        "/v1/configurations",
        static request => from name in request.AllKeys from value in request.GetValues(name) ?? [] select (name, (object?)value));

    private readonly ServiceClient _service = new(networking, PlatformServiceHosts.ConfigurationHost);

    public ConfigSource ConfigSource => ConfigSource.Remote;

    public async Task<GetScopesResponse> GetScopes(IReadOnlyList<string> scopes, GetScopesArguments args)
    {
        var found = new GetScopesResponse();
        if (!web.IsReachable)
        {
            found.Fail(ConfigSource, ConfigurationErrorType.InternetNotReachable, "Internet not reachable");
            return found;
        }
        var response = await _service.Send(Configurations, CreateQuery(scopes, args.AppFilters));
        var now = clock.GetUtcNow().ToUnixTimeSeconds();
        // A failure of the whole request can only be tied to a scope if just one was requested:
        // [a] gives a, but [a, b] gives UnspecifiedScope.
        var scope = scopes.Count == 1 ? scopes[0] : GetScopesResponse.UnspecifiedScope;
        if (response.Error != null)
        {
            // A body means that something answered, so the error text is read from it. Without a
            // body, the failure is reported as a lack of connection.
            if (response.RawData is { Length: > 0 })
                found.Fail(ConfigSource, ConfigurationErrorType.RemoteRequestFailed, $"Request Failed. Exception: {ConfigurationApiException.Read(response.RawData, response.Error)}", scope);
            else
                found.Fail(ConfigSource, ConfigurationErrorType.InternetNotReachable, $"Request Failed. Exception: No RawData available, probably internet isn't reachable: {response.Error}", scope);
        }
        else if (response.DeserializationException is { } unreadable)
            found.Fail(ConfigSource, ConfigurationErrorType.DeserializationFailedOnRemote, $"Deserialization Failed: {unreadable}", scope);
        else if (response.Data?.Configurations is { } served)
            AddScopes(scopes, served, now, found);
        else
            found.Fail(ConfigSource, ConfigurationErrorType.RemoteBadResponse, "No Configurations were found on getConfigurations response.", scope);
        return found;
    }

    private void AddScopes(IReadOnlyList<string> scopes, IReadOnlyDictionary<string, JToken?> served, long now, GetScopesResponse found)
    {
        // Goes by the requested names, so extra scopes in the answer are ignored. A null, an array
        // or a plain value fails the JObject pattern and gets the same error as a missing scope.
        foreach (var name in scopes)
        {
            if (served.GetValueOrDefault(name) is JObject scope)
            {
                logger.LogInfo($"[Configuration][Source=Remote] Got scope '{name}' from remote");
                found.Add(new ConfigScope(name, scope, ConfigSource, now));
            }
            else
                found.Fail(ConfigSource, ConfigurationErrorType.ScopeNotFoundOnRemote, $"Scope not found on getConfigurations response: '{name}'", name);
        }
    }

    private NameValueCollection CreateQuery(IReadOnlyList<string> scopes, NameValueCollection? appFilters)
    {
        var query = new NameValueCollection
        {
            ["project"] = identification.GameTokenId,
            ["environment"] = identification.Environment.ToLowercaseString(),
            ["tenantId"] = identification.TenantId,
            ["playerId"] = identification.Player.AccountId,
            ["deviceModel"] = device.Model,
            ["region"] = device.Region.CountryCode,
            ["deviceLanguage"] = device.Region.LanguageCode,
            ["gameVersion"] = identification.GameVersion,
            ["osVersion"] = device.System.Version,
            ["buildNumber"] = identification.GameBuildNumber,
            ["sessionCount"] = identification.SessionCount.ToString(CultureInfo.InvariantCulture),
            ["activateDateTimestamp"] = identification.FirstInstall.GameInstallTimestamp.ToString(CultureInfo.InvariantCulture),
            ["fiu"] = identification.DeviceId,
            ["platformType"] = "PLATFORM_TYPE_DEVICE",
            ["platform"] = "android",
        };
        // The indexer replaces values, so a filter named region overrides the device's region.
        // Several values under one filter name arrive joined with commas.
        foreach (var name in appFilters?.AllKeys ?? [])
            query[name] = appFilters![name];
        // Add keeps the earlier values, so the scopes pile up under one name. The indexer would
        // leave only the last.
        foreach (var scope in scopes.Where(static scope => !string.IsNullOrWhiteSpace(scope)))
            query.Add("configurationScopes", scope);
        return query;
    }

    // Accepts any JSON as a scope because an invalid one must not affect the others.
    private sealed record Response(IReadOnlyDictionary<string, JToken?>? Configurations);
}
