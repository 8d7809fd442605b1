using Taloran.Client.Views.Common;
using Taloran.Client.Views.Home;

namespace Taloran.Client.Views.Core;

// What the home page leads to. Whoever builds one of these screens makes it here, in place of the closed door.
public sealed partial class ViewControllerFactory
{
    public RootViewController CreateStoreViewController(SceneWireframe wireframe, ScrollToArea scrollTo) => CreateClosedPage(wireframe);

    public GenericPopupViewController CreateRankingViewController(SceneWireframe wireframe, RankingContext context) => CreateClosedPopup("RANKING");

    public GenericPopupViewController CreatePlayerProfilePopupViewController(SceneWireframe wireframe) => CreateClosedPopup("PROFILE");

    public GenericPopupViewController CreateHardCurrencyPopupViewController(SceneWireframe wireframe, int fullPrice, int neededAmount) => CreateClosedPopup("GEMS");

    private ClosedPageViewController CreateClosedPage(SceneWireframe wireframe) => new(library.Template("ClosedPage"), wireframe);

    private GenericPopupViewController CreateClosedPopup(string title)
    {
        var popup = CreateGenericPopupVc();
        popup.Setup(title, "The builders are still at work here.");
        popup.SetupSingleButton("OK", () => popup.Close());
        return popup;
    }
}
