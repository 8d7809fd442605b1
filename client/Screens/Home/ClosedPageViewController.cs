using Engine.Content;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>The view of a page without anything to do.</summary>
public sealed class ClosedPageView : AnimatedPageView;

/// <summary>Shows a page that the builders have not finished yet.</summary>
public sealed class ClosedPageViewController(Template template, SceneWireframe wireframe) : RootViewController<ClosedPageView>(template, wireframe)
{
    protected override void OnPresent()
    {
    }

    protected override void OnDismiss()
    {
    }
}
