using Engine;

namespace Qel;

/// <summary>The id of the player, for all modules.</summary>
public static class PlayerProfile
{
    /// <summary>The player's id, empty while there is none; it can be changed but not taken away.</summary>
    public static string PlayerId
    {
        get => StoredId.Info;
        set => StoredId.Info = value;
    }

    public static event Action? PlayerIdChanged
    {
        add => StoredId.Changed += value;
        remove => StoredId.Changed -= value;
    }

    private static PlayerInfo StoredId => EngineHost.Current!.Service(static _ => new PlayerInfo("Qel.Core.PlayerProfile.PlayerId"));
}
