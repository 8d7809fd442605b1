using Engine;

namespace Qel;

/// <summary>The id of the player, for all modules.</summary>
public static class PlayerProfile
{
    /// <summary>The player's id, empty while there is none; it can be changed but not taken away.</summary>
    public static string PlayerId
    {
        get => Own.Info;
        set => Own.Info = value;
    }

    public static event Action? PlayerIdChanged
    {
        add => Own.Changed += value;
        remove => Own.Changed -= value;
    }

    private static PlayerInfo Own => EngineHost.Current!.Service(static _ => new PlayerInfo("Qel.Core.PlayerProfile.PlayerId"));
}
