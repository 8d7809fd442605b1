using Engine;
using Logging;
using Orvalis.Platform.Account;
using Orvalis.Platform.Persistence;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform;

/// <summary>The player's data on this device, stored in its own file.</summary>
internal sealed class PlatformPlayer : IPlatformPlayer
{
    // Older versions of the game stored the player's ID under these keys.
    private static readonly string[] LegacyKeys = ["Qel.Core.PlayerProfile.PlayerId", "Orvalis.PlayerProfile.PlayerId"];

    private readonly EngineHost _host;
    private readonly FilePersistency _file;
    private readonly ProtectedText _protection;
    private readonly AccountFile _account;
    private Data _data = new();

    /// <param name="accountId">The ID that the game specifies. If this is null, the stored player is used, or a new one created.</param>
    /// <param name="account">The stored platform account. Its ID is used if only the player's own file is lost.</param>
    public PlatformPlayer(EngineHost host, string? accountId, string folder, ProtectedText protection, AccountFile account)
    {
        _host = host;
        _file = new FilePersistency(Path.Combine(folder, "player_data.json"));
        _protection = protection;
        _account = account;
        if (accountId != null || !TryLoad())
            Generate(accountId);
    }

    public string Name => _data.Name;

    public string PrivatePlayerId => _data.PrivateId;

    public string PublicPlayerId => AccountId;

    public string AccountId => _data.AccountId;

    public string AuthenticationToken { get; private set; } = "";

    public DateTime BannedUntil { get; private set; }

    public string BanReason => _data.BanReason;

    public void UpdatePlayer(PlayerAccount account)
    {
        _data.AccountId = _data.PublicId = account.Id;
        _data.BanReason = account.BanReason ?? "";
        BannedUntil = account.BannedUntil;
        AuthenticationToken = account.SecurityToken;
        Save();
    }

    public override string ToString() => $"PlatformPlayer: AccountId={AccountId}, Name={Name}, BannedUntil={BannedUntil}, BanReason={BanReason}";

    private bool TryLoad()
    {
        if (_file.Read<Data>() is not { } stored)
        {
            _host.Log.Write(LogKind.Info, "[Player] No data found on storage.");
            return false;
        }
        _data = stored;
        if (_data.AccountId.Length == 0)
        {
            _host.Log.Write(LogKind.Error, "[Player] Error when loading data: Player AccountId is null or empty");
            return false;
        }
        if (_protection.TryRead(_data.AuthenticationToken, out var token))
            AuthenticationToken = token;
        if (!string.IsNullOrWhiteSpace(_data.PublicId) && _data.PublicId != _data.AccountId)
        {
            _data.AccountId = _data.PublicId;
            Save();
        }
        if (UUIDValidator.IsValidUUID(_data.AccountId))
            return true;
        _host.Log.Write(LogKind.Warning, "[Player] Cached AccountID is not UUID-compliant, ignoring cache");
        return false;
    }

    private void Generate(string? accountId)
    {
        _host.Log.Write(LogKind.Info, "[Player] Generating new player data.");
        // Recovers the ID from the stored account if only the player's file was lost.
        accountId ??= FindLegacyId() ?? _account.Read()?.Id ?? NewId();
        AuthenticationToken = "";
        _data = new Data
        {
            Name = _host.Phone.Call<string>("com.orvalisgroup.platform.PlatformPlayer", "getDeviceName"),
            PrivateId = NewId(),
            AccountId = accountId,
            PublicId = accountId,
        };
        Save();
    }

    private string? FindLegacyId()
    {
        var key = LegacyKeys.FirstOrDefault(_host.Preferences.Has);
        var id = key == null ? null : _host.Preferences.Get(key);
        return UUIDValidator.IsValidUUID(id) ? id : null;
    }

    private static string NewId() => Guid.NewGuid().ToString();

    private void Save()
    {
        _data.AuthenticationToken = _protection.Protect(AuthenticationToken);
        _file.Write(_data);
    }

    private sealed class Data
    {
        public string Name { get; set; } = "";

        public string AccountId { get; set; } = "";

        public string PrivateId { get; set; } = "";

        public string PublicId { get; set; } = "";

        public string AuthenticationToken { get; set; } = "";

        public string BanReason { get; set; } = "";
    }
}
