using Logging;

namespace Taloran.Client.App;

/// <summary>Reports events to the attribution service, which links players to the advertisements that brought them to the game.</summary>
public static class SingularAnalytics
{
    private const string LogTag = "SingularAnalytics";

    /// <param name="singularToken">The service's name for the event.</param>
    public static void SendEvent(string singularToken)
    {
        if (PlatformManager.Platform?.Singular is not { } singular)
        {
            Logger.LogInfo(LogTag, "Can't send Singular event. SingularAnalytics wasn't initialized.");
            return;
        }
        singular.SendEvent(singularToken);
        Logger.LogInfo(LogTag, $"Singular event {singularToken} sent!");
    }
}
