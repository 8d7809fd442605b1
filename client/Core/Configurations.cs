using Engine;
using Engine.Loop;
using Logging;
using Orvalis.Platform.Configuration;

namespace Taloran.Client.App;

/// <summary>What those who run the game can change from afar. Until it has arrived, defaults hold.</summary>
public static class Configurations
{
    private const string LogTag = "Configurations";
    private const string BaseScope = "client-config";
    private const string InboxScope = "inbox";

    private static readonly TimeSpan CacheTtl = TimeSpan.FromMinutes(15);

    /// <summary>Raised when the newest state has been fetched.</summary>
    public static event Action? OnChanged
    {
        add => Own.Changed += value;
        remove => Own.Changed -= value;
    }

    public static BaseConfig Base => Own.Base ?? BaseConfig.Default;

    public static InboxConfig Inbox => Own.Inbox ?? InboxConfig.Default;

    private static Store Own => EngineHost.Current!.Service<Store>();

    /// <summary>Reads what was known last, and begins to fetch what holds now.</summary>
    public static async Task Initialize()
    {
        (Own.Base, Own.Inbox) = (null, null);
        await Load(ConfigSource.DiskCache);
        UpdateRemote(force: true);
    }

    /// <summary>Fetches what holds now, unless that was done a moment ago.</summary>
    public static void UpdateRemote(bool force = false)
    {
        var (own, now) = (Own, EngineHost.Current!.Settings.Clock.GetUtcNow());
        if (force || now - own.LastUpdate >= CacheTtl)
            Update().Detach();

        async Task Update()
        {
            if (await Load(ConfigSource.Remote))
                own.RaiseChanged();
            own.LastUpdate = now;
        }
    }

    private static async Task<bool> Load(ConfigSource source)
    {
        if (PlatformManager.Platform?.Configuration is not { } service)
            return false;
        var own = Own;
        var result = await service.FetchScopes([BaseScope, InboxScope], source, new GetScopesArguments());
        if (!result.IsSuccessful)
        {
            Logger.LogWarn(LogTag, $"Failed to fetch configs for scopes on source {source} with error {result.Exception?.Message}");
            return false;
        }
        if (result.Value.GetConfigScope(BaseScope) is { } found)
            own.Base = found.Parse<BaseConfig>();
        if (result.Value.GetConfigScope(InboxScope) is { } inbox)
            own.Inbox = inbox.Parse<InboxConfig>();
        return true;
    }

    private sealed class Store
    {
        public event Action? Changed;

        public BaseConfig? Base { get; set; }

        public InboxConfig? Inbox { get; set; }

        public DateTimeOffset LastUpdate { get; set; }

        public void RaiseChanged() => Changed?.Invoke();
    }
}

/// <summary>Links, and how the game takes its own faults.</summary>
public sealed record BaseConfig
{
    internal static BaseConfig Default { get; } = new()
    {
        AndroidRatingLink = "https://taloran.example/rate",
        AndroidStoreLink = "https://taloran.example/get",
        PrivacyPolicyLink = "https://taloran.example/privacy",
        TermsOfServiceLink = "https://taloran.example/terms",
    };

    /// <summary>Where players rate the game.</summary>
    public string AndroidRatingLink { get; init; } = "";

    /// <summary>Where players get a newer game.</summary>
    public string AndroidStoreLink { get; init; } = "";

    public string PrivacyPolicyLink { get; init; } = "";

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

public sealed record InboxMessage(string? Title, string? Content, string? Id);
