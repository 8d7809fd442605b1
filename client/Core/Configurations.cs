using Engine;
using Engine.Content;
using Engine.Loop;
using Logging;
using Orvalis.Platform.Configuration;

namespace Taloran.Client.App;

/// <summary>Remote configuration of the game, with defaults until it has arrived.</summary>
public static class Configurations
{
    private const string LogTag = "Configurations";
    private const string BaseScope = "client-config";
    private const string InboxScope = "inbox";

    private static readonly TimeSpan CacheTtl = TimeSpan.FromMinutes(15);

    // Nobody waits for the answer, and servers that have just started may be slow.
    private static readonly GetScopesArguments FetchArguments = new(TimeoutInSeconds: 30);

    /// <summary>Raised when the newest state has been fetched.</summary>
    public static event Action? OnChanged
    {
        add => Current.Changed += value;
        remove => Current.Changed -= value;
    }

    public static BaseConfig Base => GetScope<BaseConfig>(BaseScope)!;

    public static InboxConfig Inbox => GetScope<InboxConfig>(InboxScope)!;

    private static HostState Current => EngineHost.Current!.Service<HostState>();

    /// <summary>Fetches one more scope from now on.</summary>
    /// <param name="defaultValue">What holds until it has arrived.</param>
    public static void RegisterScope<T>(string name, T defaultValue) where T : class =>
        Current.Scopes[name] = new Scope(static found => found.Parse<T>(), defaultValue);

    /// <summary>What a scope holds now, or null when nobody has registered it as this type.</summary>
    public static T? GetScope<T>(string name) where T : class
    {
        if (Current.Scopes.TryGetValue(name, out var scope))
            return (scope.Value ?? scope.DefaultValue) as T;
        Logger.LogWarn(LogTag, $"Scope not registered {name}: returning null");
        return null;
    }

    /// <summary>Reads what was known last, and begins to fetch what holds now.</summary>
    public static async Task Initialize()
    {
        foreach (var scope in Current.Scopes.Values)
            scope.Value = null;
        await Load(ConfigSource.DiskCache);
        UpdateRemote(force: true);
    }

    /// <summary>Fetches what holds now, unless that was done a moment ago.</summary>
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

    /// <param name="Parse">Reads what was fetched; null when that does not fit.</param>
    private sealed record Scope(Func<ConfigScope, object?> Parse, object DefaultValue)
    {
        public object? Value { get; set; }
    }
}

/// <summary>Links, and how the game takes its own faults.</summary>
public sealed record BaseConfig
{
    internal static BaseConfig Default { get; } = new()
    {
        AndroidStoreLink = "https://taloran.example/get",
    };

    /// <summary>Where players rate the game. Without it nobody asks them to.</summary>
    [AuthoredLink]
    public string AndroidRatingLink { get; init; } = "";

    /// <summary>Where players get a newer game.</summary>
    [AuthoredLink]
    public string AndroidStoreLink { get; init; } = "";

    /// <summary>Without it the game shows a page of its own, as for the terms.</summary>
    [AuthoredLink]
    public string PrivacyPolicyLink { get; init; } = "";

    [AuthoredLink]
    public string TermsOfServiceLink { get; init; } = "";

    /// <summary>Whether the program ends at once, as by a crash, when an error was not handled.</summary>
    public bool ForceCrashOnException { get; init; }

    /// <summary>Whether the program quits when an error was not handled.</summary>
    public bool ForceCloseOnException { get; init; }

    public bool DisableLocalGameplayAnalytics { get; init; }
}

/// <summary>News for all players.</summary>
public sealed record InboxConfig
{
    private const string SeenKey = "inboxMessage_";

    internal static InboxConfig Default { get; } = new();

    public IReadOnlyList<InboxMessage> Messages { get; init; } = [];

    /// <summary>How many messages the player has not seen.</summary>
    public int NewsCount => Messages.Count(static message => !EnvPlayerPrefs.GetBool(SeenKey + message.Id));

    public void MarkSeen()
    {
        foreach (var message in Messages)
            EnvPlayerPrefs.SetBool(SeenKey + message.Id, true);
        EnvPlayerPrefs.Save();
    }
}

public sealed record InboxMessage([AuthoredText] string? Title, [AuthoredText] string? Content, [AuthoredText] string? Id);
