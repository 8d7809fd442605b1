/*
 * Keeps the player's own profile in memory and in the device's preferences, and exchanges profiles
 * with other players as public cloud-save documents under one fixed ID. The constructor loads the
 * stored copy, so PlayerProfile can have a value before any request. Fetching the player's own
 * profile takes the same path as fetching those of others and then replaces the local copy. Save
 * updates memory and preferences together.
 */
using Engine.Services;
using Logging;
using Newtonsoft.Json;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.CloudSave;

internal sealed class PlayerProfileManager : IPlayerProfileManager
{
    private const string DocumentId = "orvalis-platform-player-profile";

    private readonly Preferences _preferences;
    private readonly string _storageKey;
    private readonly CloudSaveClient _cloudSave;
    private readonly IPlatformIdentification _identification;

    public PlayerProfileManager(Preferences preferences, string storagePath, CloudSaveClient cloudSave, IPlatformIdentification identification)
    {
        _preferences = preferences;
        _storageKey = $"{storagePath}-playerProfile";
        _cloudSave = cloudSave;
        _identification = identification;
        PlayerProfile = Load();
    }

    public PlayerProfile? PlayerProfile { get; private set; }

    public async Task<Result<PlayerProfile>> FetchPlayerProfile()
    {
        // Read once, so that the request and the lookup below use the same ID even if the
        // identification changes during the await.
        var id = _identification.Player.AccountId;
        var found = await FetchPublicPlayerProfiles([id]);
        if (!found.IsSuccessful)
            return Result<PlayerProfile>.Error(found.Exception);
        // A successful response without this account, such as an empty list, becomes a 404 error
        // and leaves the local copy as it was.
        if (found.Value.GetValueOrDefault(id) is not { } own)
            return Result<PlayerProfile>.Error(new ServiceException(404, "Player Profile not found"));
        Save(own);
        return Result<PlayerProfile>.Success(own);
    }

    public async Task<Result<IReadOnlyDictionary<string, PlayerProfile>>> FetchPublicPlayerProfiles(IReadOnlyList<string> accountIds)
    {
        var found = await _cloudSave.FetchPublicDocuments<PlayerProfile>(DocumentId, accountIds);
        return found.Select(static documents =>
        {
            var profiles = new Dictionary<string, PlayerProfile>();
            foreach (var document in documents)
            {
                // Skips entries without an ID or data. If an account appears twice, TryAdd keeps
                // the first document, where Add would throw.
                if (document is { AccountId: not null, Data: not null })
                    profiles.TryAdd(document.AccountId, document.Data);
            }
            return (IReadOnlyDictionary<string, PlayerProfile>)profiles;
        });
    }

    public async Task<Result<PlayerProfile>> PublishPlayerProfile(PlayerProfile profile)
    {
        // Makes a copy with the current player's ID, whatever ID the caller passed in.
        var own = profile with { AccountID = _identification.Player.AccountId };
        // Comes before the request, so if publishing fails, the device keeps the new profile
        // although the result reports the error.
        Save(own);
        var published = await _cloudSave.PublishPublicDocument(DocumentId, own);
        return published.Select(_ => own);
    }

    private PlayerProfile? Load()
    {
        // Unreadable JSON counts as no profile, so it does not make the constructor fail. The next
        // Save overwrites it.
        try
        {
            return TolerantReader.Read<PlayerProfile>(_preferences.Get(_storageKey));
        }
        catch (JsonException error)
        {
            Logger.LogWarn(nameof(PlayerProfileManager), "The stored profile could not be read.", error);
            return null;
        }
    }

    private void Save(PlayerProfile profile)
    {
        PlayerProfile = profile;
        // These names must not change, because profiles on players' devices use them. Published profiles use the names of the
        // properties instead, such as AccountID.
        var stored = new
        {
            name = profile.Name,
            region = profile.Region,
            pictureURL = profile.PictureURL,
            metadata = profile.Metadata,
            accountId = profile.AccountID,
        };
        _preferences.Set(_storageKey, JsonConvert.SerializeObject(stored));
    }
}
