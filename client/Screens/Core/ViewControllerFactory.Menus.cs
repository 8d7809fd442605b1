using Taloran.Client.Views.Common;
using Taloran.Client.Views.Home;

namespace Taloran.Client.Views.Core;

// What the home page leads to. Whoever builds one of these screens makes it here, in place of the closed door.
public sealed partial class ViewControllerFactory
{

    public GenericPopupViewController CreateRankingViewController(SceneWireframe wireframe, RankingContext context) => CreateClosedPopup("RANKING");

    public GenericPopupViewController CreatePlayerProfilePopupViewController(SceneWireframe wireframe) => CreateClosedPopup("PROFILE");

    private ClosedPageViewController CreateClosedPage(SceneWireframe wireframe) => new(library.Template("ClosedPage"), wireframe);

    private GenericPopupViewController CreateClosedPopup(string title)
    {
        var popup = CreateGenericPopupVc();
        popup.Setup(title, "The builders are still at work here.");
        popup.SetupSingleButton("OK", () => popup.Close());
        return popup;
    }
}
