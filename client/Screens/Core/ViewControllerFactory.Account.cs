using Taloran.Client.App;
using Taloran.Client.Views.Account;

namespace Taloran.Client.Views.Core;

// The player himself, and what the game has to tell him.
public sealed partial class ViewControllerFactory
{
    public SettingsViewController CreateSettingsViewController(SceneWireframe wireframe) =>
        new(library.Template("SettingsView"), wireframe, this, caches.PlayerCache, caches.TutorialCache, clients.SyncClient);

    public NewsViewController CreateNewsViewController(InboxConfig inbox) => new(library.Template("NewsView"), viewFactory, inbox.Messages);

    /// <param name="isTutorial">Whether the player has chosen no name yet.</param>
    public ChangeNameViewController CreateChangeNameViewController(SceneWireframe wireframe, bool isTutorial) =>
        new(library.Template("ChangeNameView"), wireframe, this, clients.PlayerClient, caches.PlayerCache, isTutorial);
}
