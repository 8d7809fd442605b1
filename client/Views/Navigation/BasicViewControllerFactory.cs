/*
 * Holds three templates, looked up by name in Create, and builds a new controller from one of them
 * on each call, so callers keep the controller themselves if they want to reuse it.
 */
using Engine.Content;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Core;

/// <summary>Creates the few screens that do not need the player's account.</summary>
public sealed class BasicViewControllerFactory(Template loadingViewTemplate, Template genericPopupViewTemplate, Template requestBlockViewTemplate)
{
    public static BasicViewControllerFactory Create(ContentLibrary library) =>
        new(library.Template("LoadingView"), library.Template("GenericPopupView"), library.Template("RequestBlockView"));

    public LoadingViewController CreateLoadingViewController() => new(loadingViewTemplate);

    public GenericPopupViewController CreateGenericPopupViewController() => new(genericPopupViewTemplate);

    public RequestBlockViewController CreateRequestBlockViewController() => new(requestBlockViewTemplate);
}
