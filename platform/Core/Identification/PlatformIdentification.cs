/*
 * Answers who and what is running: install, device, tenant, session and player. Most stored values
 * live in one Data object, which Initialize loads from the file or generates, updates for the new
 * session and writes back. Call Initialize once per start, before reading IDs or session values,
 * because each call counts a session. The current player is kept apart from that data and changes
 * through UpdatePlayer.
 */
using Engine;
using Engine.Loop;
using Logging;
using Orvalis.Platform.Account;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform;

/// <summary>Stores the install's IDs and its number of sessions in a file.</summary>
internal sealed class PlatformIdentification : IPlatformIdentification
{
    private const string Native = "com.orvalisgroup.platform.PlatformIdentification";

    private readonly EngineHost _host;
    private readonly PlatformPlayer _player;
    private readonly ITrackingTransparency _trackingTransparency;
    private readonly FilePersistency _file;
    private readonly string? _legacyVeltoId;
    /// <summary>
    /// Holds empty IDs and zeros until Initialize has run, so DeviceId is "" and IsFirstSession is
    /// false before then.
    /// </summary>
    private Data _data = new();

    /// <param name="legacyVeltoId">The game's ID in older event libraries, if it had one.</param>
    public PlatformIdentification(
        EngineHost host,
        OrvalisPlatformOptions options,
        PlatformPlayer player,
        ITrackingTransparency trackingTransparency,
        string folder,
        string? legacyVeltoId = null)
    {
        _host = host;
        _player = player;
        _trackingTransparency = trackingTransparency;
        _file = new FilePersistency(Path.Combine(folder, "platform_identification.json"));
        _legacyVeltoId = legacyVeltoId;
        GameTokenId = options.ProjectId;
        Environment = options.Environment;
        // Uses a readable placeholder if the phone returns null or blank text, so the build number
        // is never empty.
        GameBuildNumber = host.Phone.Call<string>(Native, "getBuildNumber") is { } number && !string.IsNullOrWhiteSpace(number) ? number : "build-number-not-available";
    }

    public event Action<IPlatformPlayer>? PlayerUpdated;

    public IPlatformPlayer Player => _player;

    public string DeviceId => FirstInstall.GameInstallId;

    public string AdId => _trackingTransparency.AdvertisementId;

    public string BundleId => _host.Application.Identifier;

    public string GameTokenId { get; }

    public string TenantId => $"{GameTokenId}:{Environment.ToLowercaseString()}";

    public PlatformEnvironment Environment { get; }

    public string PlatformVersion => "1.37.0-rc.2";

    public string GameVersion => _host.Application.Version;

    public string GameBuildNumber { get; }

    /// <summary>
    /// Returns a new copy with the player attached at each access. The stored record stays without
    /// a player.
    /// </summary>
    public InstallInfo CurrentInstall => _data.CurrentInstall with { Player = _player };

    public InstallInfo FirstInstall => _data.FirstInstall with { Player = _player };

    /// <summary>
    /// Compares IDs only. If a new file starts with the ID B for both installs and an older library
    /// reports A as the first one, FirstInstall becomes A and this is true.
    /// </summary>
    public bool IsReinstall => CurrentInstall.GameInstallId != FirstInstall.GameInstallId;

    public bool IsFirstSession => SessionCount == 1;

    public long SessionCount => _data.SessionCount;

    public DateTime CurrentSessionStartDate => DateTime.UnixEpoch.AddSeconds(_data.CurrentSessionStartTimestamp);

    public DateTime PreviousSessionStartDate => DateTime.UnixEpoch.AddSeconds(_data.LastSessionStartTimestamp);

    /// <summary>
    /// Needs Initialize, since a start of 0 would count from 1970. The start is stored in whole
    /// seconds, so the result can be almost a second too long.
    /// </summary>
    internal TimeSpan SessionDuration => _host.Settings.Clock.GetUtcNow().UtcDateTime - CurrentSessionStartDate;

    private long Now => _host.Settings.Clock.GetUtcNow().ToUnixTimeSeconds();

    /// <summary>Starts a session of the stored install, or of a new one if none is stored.</summary>
    public void Initialize()
    {
        _host.Log.Write(LogKind.Info, $"[Identification] Platform running for TenantID {TenantId}");
        if (_file.Read<Data>() is { } stored)
            _data = stored;
        else
            Generate();
        // Only logs the problem, because a new ID would make this a different device.
        if (DeviceId.Length == 0)
            _host.Log.Write(LogKind.Error, "[Identification] Error when verifying data: DeviceId is null or empty");
        // Comes before Save so that adopted IDs are stored. It repeats at each start, but changes
        // nothing once the IDs match.
        AdoptLegacyInstalls();
        _data.SessionCount++;
        // Moves the old start to the previous session before it is overwritten. With starts at
        // 1000, 5000 and 9000, the third run has 5000 as the previous and 9000 as the current
        // start. In the first run the current start is still 0, so the value from Generate stays.
        if (_data.CurrentSessionStartTimestamp != 0)
            _data.LastSessionStartTimestamp = _data.CurrentSessionStartTimestamp;
        _data.CurrentSessionStartTimestamp = Now;
        Save();
    }

    /// <summary>
    /// Updates the player before raising the event, so that handlers see the new account. Nothing
    /// is written to the file.
    /// </summary>
    public void UpdatePlayer(PlayerAccount account)
    {
        _player.UpdatePlayer(account);
        _host.Log.Write(LogKind.Info, $"[Identification] Player's AccountID is now {_player.AccountId}");
        PlayerUpdated.Raise(_player);
    }

    public override string ToString() =>
        $"PlatformIdentification: Player={{ {_player} }}, DeviceId={DeviceId}, BundleId={BundleId}, CurrentInstall={{ {CurrentInstall} }}, FirstInstall={{ {FirstInstall} }}, SessionCount={SessionCount}";

    private void Generate()
    {
        _host.Log.Write(LogKind.Info, "[Identification] No data found on storage. Generating new identification data.");
        var install = new InstallInfo
        {
            PlatformVersion = PlatformVersion,
            GameVersion = GameVersion,
            GameBuildNumber = GameBuildNumber,
            GameInstallId = Guid.NewGuid().ToString(),
            GameInstallTimestamp = Now,
        };
        // Both installs start out equal, so IsReinstall is false unless an older ID is adopted.
        // The last start is set to now because a first session has no earlier one, and
        // SessionCount stays 0 for Initialize to raise to 1.
        _data = new Data { CurrentInstall = install, FirstInstall = install, LastSessionStartTimestamp = Now };
    }

    /// <summary>Adopts install IDs from older libraries on the phone. These IDs may be older than the platform's own file.</summary>
    private void AdoptLegacyInstalls()
    {
        // A timestamp of 0 or less means that there is no older first install to adopt.
        var timestamp = _host.Phone.Call<long>(Native, "getLegacyFirstInstallTimestamp");
        if (timestamp > 0)
            _data.FirstInstall = Adopt(_data.FirstInstall, _host.Phone.Call<string>(Native, "getLegacyFirstInstallId"), timestamp);
        // Passes the install's own timestamp, so that only the ID changes.
        if (!string.IsNullOrWhiteSpace(_legacyVeltoId))
            _data.CurrentInstall = Adopt(
                _data.CurrentInstall,
                _host.Phone.Call<string>(Native, "getLegacyInstallId", _legacyVeltoId),
                _data.CurrentInstall.GameInstallTimestamp);
    }

    /// <summary>
    /// Keeps the install as it is, including its timestamp, if the older ID is blank or already in
    /// use.
    /// </summary>
    private static InstallInfo Adopt(InstallInfo install, string legacyId, long timestamp) =>
        string.IsNullOrWhiteSpace(legacyId) || legacyId == install.GameInstallId
            ? install
            : install with { GameInstallId = legacyId, GameInstallTimestamp = timestamp };

    /// <summary>
    /// A failed write does not stop the session, which goes on with the data in memory. If no file
    /// exists at the next start, new IDs are generated.
    /// </summary>
    private void Save()
    {
        if (!_file.Write(_data))
            _host.Log.Write(LogKind.Warning, "[Identification] Identification will run in memory-only mode. No data will be stored.");
    }

    /// <summary>
    /// The content of the file. Renaming a property can lose the value that existing installs have
    /// stored under the old name.
    /// </summary>
    private sealed class Data
    {
        public InstallInfo CurrentInstall { get; set; } = new();

        public InstallInfo FirstInstall { get; set; } = new();

        public long SessionCount { get; set; }

        public long LastSessionStartTimestamp { get; set; }

        public long CurrentSessionStartTimestamp { get; set; }
    }
}
