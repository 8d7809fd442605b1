/*
 * Keeps three templates given at construction and makes a new controller from the matching one at
 * each call. ViewControllerFactory takes its popups from here and makes them closeable itself.
 */
using Engine.Content;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Core;

/// <summary>Makes the few screens that must work before anything else does.</summary>
public sealed class BasicViewControllerFactory(Template loadingViewTemplate, Template genericPopupViewTemplate, Template requestBlockViewTemplate)
{
    public LoadingViewController CreateLoadingViewController() => new(loadingViewTemplate);

    public GenericPopupViewController CreateGenericPopupViewController() => new(genericPopupViewTemplate);

    public RequestBlockViewController CreateRequestBlockViewController() => new(requestBlockViewTemplate);
}
