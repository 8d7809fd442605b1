using Engine;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.App;

/// <summary>Gives developers' tools access to what the game of this host is made of at the moment.</summary>
public static class Debug
{
    public static CacheCollection? Caches => Own.Session?.Caches;

    public static MetagameClient? Client => Own.Session?.Client;

    public static MetagameClientQueue? Queue => Own.Session?.Queue;

    /// <summary>The battle that was shown last.</summary>
    public static IGameplay? Gameplay
    {
        get => Own.Gameplay;
        internal set => Own.Gameplay = value;
    }

    /// <summary>Starts the game anew, for a reason.</summary>
    public static Action<string>? Restart => Own.Restart;

    private static Composition Own => EngineHost.Current!.Service<Composition>();

    internal static void Publish(MetagameSession session, Action<string> restart) => (Own.Session, Own.Restart) = (session, restart);

    private sealed class Composition
    {
        public MetagameSession? Session { get; set; }

        public IGameplay? Gameplay { get; set; }

        public Action<string>? Restart { get; set; }
    }
}
