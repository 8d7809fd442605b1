using Engine.Services;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Home;

/// <summary>Whoever closes the window in a battle gives up.</summary>
internal static class LeftBattle
{
    /// <param name="giveUp">Ends the player's part in the battle, whether it has begun or not.</param>
    public static void Watch(IGameplay gameplay, Application application, Action giveUp)
    {
        application.Quitting += giveUp;
        gameplay.OnDisconnected += Forget;
        gameplay.OnError += Forget;
        gameplay.OnFinished += _ => Forget();

        void Forget() => application.Quitting -= giveUp;
    }
}
