using Engine.Services;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Home;

/// <summary>Gives up the battle when the player closes the game.</summary>
internal static class ForfeitOnExit
{
    /// <param name="giveUp">Gives up for the player. Also called if the battle has not started yet.</param>
    public static void Watch(IGameplay gameplay, Application application, Action giveUp)
    {
        application.Quitting += giveUp;
        gameplay.OnDisconnected += Unsubscribe;
        gameplay.OnError += Unsubscribe;
        gameplay.OnFinished += _ => Unsubscribe();

        void Unsubscribe() => application.Quitting -= giveUp;
    }
}
