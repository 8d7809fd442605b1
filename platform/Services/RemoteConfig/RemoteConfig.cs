/*
 * Downloads the document of remote settings and keeps it current. The first download starts one
 * frame after construction, and each return from a pause refreshes it until Dispose removes the
 * handler. The request describes the device, the installation, the game version and the player.
 */
using System.Collections.Specialized;
using System.Globalization;
using Engine;
using Engine.Loop;
using Qel.Modules;

namespace Orvalis.Platform;

/// <summary>Remote settings for games that get them from the platform. This game uses the class of the same name in the modules.</summary>
internal sealed class RemoteConfig : IDisposable
{
    private readonly EngineHost _host;
    private readonly IPlatformIdentification _identification;
    private readonly IPlatformDeviceInfo _device;

    public RemoteConfig(EngineHost host, IPlatformIdentification identification, IPlatformDeviceInfo device)
    {
        (_host, _identification, _device) = (host, identification, device);
        // The environment is part of the cache name so that settings from one environment are not
        // read in another. Production and Alpha leave Url null; the others use the staging
        // address.
        Document = new RemoteDocument(host, $"RemoteConfig.CacheData.{identification.Environment}", CreateQuery)
        {
            Url = identification.Environment is PlatformEnvironment.Production or PlatformEnvironment.Alpha
                ? null
                : host.Service<ModuleSettings>().StagingRemoteConfigUrl,
        };
        host.Application.Paused += OnPaused;
        // A constructor cannot await, so the download runs on its own and has not started when the
        // constructor returns.
        Begin().Detach();
    }

    public RemoteDocument Document { get; }

    public void Dispose() => _host.Application.Paused -= OnPaused;

    // Waits for the next frame so that A/B tests can add their parameters to the request.
    private async Task Begin()
    {
        await _host.NextFrame();
        Document.Download();
    }

    private void OnPaused(bool paused)
    {
        // The event reports both directions; only the return to the game, with false, needs fresh
        // settings.
        if (!paused)
            Document.Refresh();
    }

    /// <summary>
    /// Handed to the document as a callback, so values that can change, such as the account ID, are
    /// read when a query is built and not at construction. A build number of "0" is sent as "1",
    /// while "57" stays as it is.
    /// </summary>
    private NameValueCollection CreateQuery() => new()
    {
        { "region", _device.Region.CountryCode },
        { "language", _device.Region.LanguageCode },
        { "os_v", _device.System.Version },
        { "device_type", _device.Model },
        { "adid", _identification.AdId },
        { "activation_date", _identification.FirstInstall.GameInstallDate.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture) },
        { "fiu", _identification.DeviceId },
        { "fresh_install", _identification.IsFirstSession.ToString() },
        { "platform", "android" },
        { "lib_v", _identification.PlatformVersion },
        { "game_v", _identification.GameVersion },
        { "bundle_id", _identification.BundleId },
        { "build_n", _identification.GameBuildNumber is "0" ? "1" : _identification.GameBuildNumber },
        { "player_id", _identification.Player.AccountId },
        { "project_id", _identification.GameTokenId },
        { "project_environment", _identification.Environment.ToLowercaseString() },
    };
}
