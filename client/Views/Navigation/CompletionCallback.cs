namespace Taloran.Client.Views.Core;

/// <summary>Called when the loading screen has been removed.</summary>
public delegate void CompletionCallback();

/// <summary>Called with the current screen's controller, or null if it has a different type.</summary>
public delegate void CompletionCallback<in T>(T? viewController) where T : ViewController;
