using Engine.Services;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Home;

/// <summary>Whoever closes the window in a battle gives up.</summary>
internal static class ForfeitOnExit
{
    /// <param name="giveUp">Ends the player's part in the battle, whether it has begun or not.</param>
    public static void Watch(IGameplay gameplay, Application application, Action giveUp)
    {
        application.Quitting += giveUp;
        gameplay.OnDisconnected += Unsubscribe;
        gameplay.OnError += Unsubscribe;
        gameplay.OnFinished += _ => Unsubscribe();

        void Unsubscribe() => application.Quitting -= giveUp;
    }
}
