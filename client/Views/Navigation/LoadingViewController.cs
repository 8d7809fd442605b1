using Engine.Content;
using Taloran.Client.App;

namespace Taloran.Client.Views.Core;

/// <summary>Covers the game while something loads.</summary>
public sealed class LoadingViewController(Template template) : RootViewController<LoadingView>(template)
{
    /// <summary>
    /// Shows the progress of a load, and calls back once when it is complete. Replaces the previous load and its callback.
    /// </summary>
    public void SetupLoadProgress(ILoadProgress progress, Action? completionCallback) => View.SetupLoadProgress(progress, completionCallback);
}
