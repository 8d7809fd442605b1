using Qel.Modules;
using Taloran.Shared.Protos;

namespace Orvalis.Platform.Tests;

public sealed class AnalyticsTests : IDisposable
{
    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Analytics_events_are_stored_and_reach_each_of_the_games_loggers_once()
    {
        var listener = new Listener();
        var platform = _world.Build(builder => builder.WithAnalytics("taloran", new AnalyticsOptions([listener, listener])).WithAdjust("token"));

        _world.Run(() =>
        {
            platform.Singular!.SendCustomRevenueEvent("gems", "EUR", 4.99);
            platform.Analytics!.SendEvent(new CreateAccountResponse { Id = "a", Time = 5 });
            platform.Analytics.SetIdentifier("QelPlayerId", "somebody else");
            platform.Analytics.SetIdentifier("segment", 5);
            platform.LegacyAnalytics!.LogEvent("old", new Dictionary<string, object?> { ["a"] = 1, ["b"] = null });
            platform.LegacyAnalytics.RemoveLogger(listener);
            platform.Analytics.SendEvent("unheard");
        });

        Assert.StartsWith("DeviceSettings deviceModel=", listener.Received[0]);
        Assert.Equal(31, listener.Received[0].Split('=').Length - 1);
        Assert.Equal(
            [
                "singular:Initialize ",
                "PlatformSDKInitialized enabled_services=AccountManager;CloudSave;DeviceInfo;Identification;Logging;Networking;PlayerConsent;PlayerProfile;Telemetry;TrackingTransparency;Analytics;Singular;Adjust;Configuration,sdk_version=1.37.0-rc.2",
                "singular:CustomRevenueEvent name=gems,currency=EUR,amount=4.99",
                "protos.CreateAccountResponse id=a,time=5",
                "old a=1",
            ],
            listener.Received[1..]);
        var stored = File.ReadAllText(Path.Combine(_world.Folder, "events.log"));
        Assert.Contains("unheard", stored);
        Assert.Contains("\"segment\":\"5\"", stored);
        Assert.Contains($"\"QelPlayerId\":\"{platform.Identification.Player.AccountId}\"", stored);
    }

    [Fact]
    public void Data_consent_listeners_receive_the_current_status_and_each_change()
    {
        var received = new List<DataCollectionConsentStatus>();
        var platform = _world.Build();
        var isAsked = platform.PlayerConsent.IsUserInRegulatedRegion;
        _world.Run(() =>
        {
            platform.PlayerConsent.OnConsentStatusUpdated += received.Add;
            platform.PlayerConsent.ForbidDataCollection();
            platform.PlayerConsent.OnConsentStatusUpdated += status => received.Add(status + 100);
            platform.PlayerConsent.ConsentToDataCollection();
        });

        Assert.Equal(isAsked, received[0] == DataCollectionConsentStatus.Denied);
        Assert.Equal(
            [DataCollectionConsentStatus.Denied, DataCollectionConsentStatus.Denied + 100, DataCollectionConsentStatus.Granted, DataCollectionConsentStatus.Granted + 100],
            received[^4..]);
    }

    [Fact]
    public void Data_consent_survives_a_restart()
    {
        var platform = _world.Build();
        _world.Run(platform.PlayerConsent.ConsentToDataCollection);

        using var next = new TestWorld(_world.Folder);
        Assert.Equal(DataCollectionConsentStatus.Granted, next.Build().PlayerConsent.ConsentStatus);
    }

    private sealed class Listener : IAnalyticsLogger
    {
        public List<string> Received { get; } = [];

        public void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime) =>
            Received.Add($"{eventId} {string.Join(',', parameters.Select(static parameter => $"{parameter.Key}={parameter.Value}"))}");
    }
}
