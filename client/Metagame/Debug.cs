using Engine;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.App;

/// <summary>Gives tests access to the game that is running on the current host.</summary>
public static class Debug
{
    public static CacheCollection? Caches => Current.Session?.Caches;

    public static MetagameClient? Client => Current.Session?.Client;

    public static MetagameClientQueue? Queue => Current.Session?.Queue;

    /// <summary>The battle that was shown last.</summary>
    public static IGameplay? Gameplay
    {
        get => Current.Gameplay;
        internal set => Current.Gameplay = value;
    }

    /// <summary>Restarts the game. The argument is the reason.</summary>
    public static Action<string>? Restart => Current.Restart;

    private static HostState Current => EngineHost.Current!.Service<HostState>();

    internal static void Publish(MetagameSession session, Action<string> restart) => (Current.Session, Current.Restart) = (session, restart);

    private sealed class HostState
    {
        public MetagameSession? Session { get; set; }

        public IGameplay? Gameplay { get; set; }

        public Action<string>? Restart { get; set; }
    }
}
