namespace Taloran.Client.Views.Core;

/// <summary>Called when the loading screen has been removed.</summary>
public delegate void CompletionCallback();

/// <summary>Called with the controller that was presented, or null if a different type of screen is shown.</summary>
public delegate void CompletionCallback<in T>(T? viewController) where T : ViewController;
