using Engine;

namespace Qel;

/// <summary>Provides the player's id to all modules.</summary>
public static class PlayerProfile
{
    /// <summary>The player's id, which is empty until it has been set. It can be changed, but not cleared.</summary>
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
