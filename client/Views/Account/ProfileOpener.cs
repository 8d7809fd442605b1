using Taloran.Client.Metagame.Client;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Account;

/// <summary>Loads the profile of a player and opens it.</summary>
public sealed class ProfileOpener(SceneWireframe wireframe, ViewControllerFactory factory, PlayerClient playerClient)
{
    public void Open(string playerId)
    {
        // Bots have no profile.
        if (!Guid.TryParse(playerId, out var id) || id == Guid.Empty)
            return;
        wireframe.PresentRequesting();
        playerClient.GetPlayerProfile(
            playerId,
            (profile, stats) =>
            {
                wireframe.DismissRequesting();
                factory.CreatePlayerProfilePopupViewController(wireframe, profile, stats).PresentOver(wireframe.CurrentViewController!);
            },
            _ =>
            {
                wireframe.DismissRequesting();
                wireframe.PageController?.ShowMessageFeedback("Failed to load player info.");
            });
    }
}
