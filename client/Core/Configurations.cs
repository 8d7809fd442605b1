using Engine;
using Engine.Content;
using Engine.Loop;
using Logging;
using Orvalis.Platform.Configuration;

namespace Taloran.Client.App;

/// <summary>The remote configuration of the game, with defaults until it is loaded.</summary>
public static class Configurations
{
    private const string LogTag = "Configurations";
    private const string BaseScope = "client-config";
    private const string InboxScope = "inbox";

    private static readonly TimeSpan CacheTtl = TimeSpan.FromMinutes(15);

    // A long timeout because servers that have just started may be slow. The game does not wait for the response.
    private static readonly GetScopesArguments FetchArguments = new(TimeoutInSeconds: 30);

    /// <summary>Raised when the latest configuration has been downloaded.</summary>
    public static event Action? OnChanged
    {
        add => Current.Changed += value;
        remove => Current.Changed -= value;
    }

    public static BaseConfig Base => GetScope<BaseConfig>(BaseScope)!;

    public static InboxConfig Inbox => GetScope<InboxConfig>(InboxScope)!;

    private static HostState Current => EngineHost.Current!.Service<HostState>();

    /// <summary>Adds a scope to those that are loaded from now on.</summary>
    /// <param name="defaultValue">The value until the scope has been loaded.</param>
    public static void RegisterScope<T>(string name, T defaultValue) where T : class =>
        Current.Scopes[name] = new Scope(static found => found.Parse<T>(), defaultValue);

    /// <summary>Returns the current value of a scope, or null if it is not registered with this type.</summary>
    public static T? GetScope<T>(string name) where T : class
    {
        if (Current.Scopes.TryGetValue(name, out var scope))
            return (scope.Value ?? scope.DefaultValue) as T;
        Logger.LogWarn(LogTag, $"Scope not registered {name}: returning null");
        return null;
    }

    /// <summary>Loads the last known configuration from the disk and starts downloading the current one.</summary>
    public static async Task Initialize()
    {
        foreach (var scope in Current.Scopes.Values)
            scope.Value = null;
        await Load(ConfigSource.DiskCache);
        UpdateRemote(force: true);
    }

    /// <summary>Downloads the current configuration if the last attempt is old enough or <paramref name="force"/> is true.</summary>
    public static void UpdateRemote(bool force = false)
    {
        var (current, now) = (Current, EngineHost.Current!.Settings.Clock.GetUtcNow());
        if (force || now - current.LastUpdate >= CacheTtl)
            Update().Detach();

        async Task Update()
        {
            if (await Load(ConfigSource.Remote))
                current.RaiseChanged();
            current.LastUpdate = now;
        }
    }

    private static async Task<bool> Load(ConfigSource source)
    {
        if (PlatformManager.Platform?.Configuration is not { } service)
            return false;
        var scopes = Current.Scopes;
        var result = await service.FetchScopes([.. scopes.Keys], source, FetchArguments);
        if (!result.IsSuccessful)
        {
            Logger.LogWarn(LogTag, $"Failed to fetch configs for scopes on source {source} with error {result.Exception?.Message}");
            return false;
        }
        foreach (var (name, scope) in scopes)
        {
            if (result.Value.GetConfigScope(name) is { } found)
                scope.Value = scope.Parse(found);
        }
        return true;
    }

    private sealed class HostState
    {
        public event Action? Changed;

        public Dictionary<string, Scope> Scopes { get; } = new()
        {
            [BaseScope] = new Scope(static found => found.Parse<BaseConfig>(), BaseConfig.Default),
            [InboxScope] = new Scope(static found => found.Parse<InboxConfig>(), InboxConfig.Default),
        };

        public DateTimeOffset LastUpdate { get; set; }

        public void RaiseChanged() => Changed?.Invoke();
    }

    /// <param name="Parse">Converts a loaded scope, or returns null if that fails.</param>
    private sealed record Scope(Func<ConfigScope, object?> Parse, object DefaultValue)
    {
        public object? Value { get; set; }
    }
}

/// <summary>Links, and settings for exceptions and analytics.</summary>
public sealed record BaseConfig
{
    internal static BaseConfig Default { get; } = new()
    {
        AndroidStoreLink = "https://taloran.example/get",
    };

    /// <summary>Where players can rate the game. If this is empty, the game never asks for a rating.</summary>
    [AuthoredLink]
    public string AndroidRatingLink { get; init; } = "";

    /// <summary>Where players can get a newer version of the game.</summary>
    [AuthoredLink]
    public string AndroidStoreLink { get; init; } = "";

    /// <summary>If this is empty, the game shows its built-in privacy policy.</summary>
    [AuthoredLink]
    public string PrivacyPolicyLink { get; init; } = "";

    [AuthoredLink]
    public string TermsOfServiceLink { get; init; } = "";

    /// <summary>
    /// Whether any logged exception terminates the program immediately, like a crash, even if the exception was handled.
    /// </summary>
    public bool ForceCrashOnException { get; init; }

    /// <summary>Whether any logged exception makes the program quit, even if the exception was handled.</summary>
    public bool ForceCloseOnException { get; init; }

    public bool DisableLocalGameplayAnalytics { get; init; }
}

/// <summary>News for all players.</summary>
public sealed record InboxConfig
{
    private const string SeenKey = "inboxMessage_";

    internal static InboxConfig Default { get; } = new();

    public IReadOnlyList<InboxMessage> Messages { get; init; } = [];

    /// <summary>The number of messages that the player has not seen.</summary>
    public int NewsCount => Messages.Count(static message => !EnvPlayerPrefs.GetBool(SeenKey + message.Id));

    public void MarkSeen()
    {
        foreach (var message in Messages)
            EnvPlayerPrefs.SetBool(SeenKey + message.Id, true);
        EnvPlayerPrefs.Save();
    }
}

public sealed record InboxMessage([AuthoredText] string? Title, [AuthoredText] string? Content, [AuthoredText] string? Id);
