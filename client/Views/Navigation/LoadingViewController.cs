using Engine.Content;
using Taloran.Client.App;

namespace Taloran.Client.Views.Core;

/// <summary>Covers the game while something loads.</summary>
public sealed class LoadingViewController(Template template) : RootViewController<LoadingView>(template)
{
    /// <summary>
    /// Shows loading progress and calls back once when loading is complete. Replaces the previous progress and callback.
    /// </summary>
    public void SetupLoadProgress(ILoadProgress progress, Action? completionCallback) => View.SetupLoadProgress(progress, completionCallback);
}
