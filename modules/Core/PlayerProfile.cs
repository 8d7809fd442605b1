using Engine;
using Engine.Loop;

namespace Qel;

/// <summary>The id of the player, for all modules.</summary>
public static class PlayerProfile
{
    /// <summary>The player's id, empty while there is none; it can be changed but not taken away.</summary>
    public static string PlayerId
    {
        get => Own.Id;
        set => Own.Id = value;
    }

    public static event Action? PlayerIdChanged
    {
        add => Own.Changed += value;
        remove => Own.Changed -= value;
    }

    private static Memory Own => EngineHost.Current!.Service<Memory>();

    private sealed class Memory
    {
        private const string Key = "Qel.Core.PlayerProfile.PlayerId";

        private readonly EngineHost _host = EngineHost.Current!;

        public event Action? Changed;

        public string Id
        {
            get => _host.Preferences.Get(Key);
            set
            {
                if (string.IsNullOrEmpty(value) || value == Id)
                    return;
                _host.Preferences.Set(Key, value);
                _host.Preferences.Save();
                Changed.Raise();
            }
        }
    }
}
