using Logging;

namespace Taloran.Client.App;

/// <summary>Reports to the attribution service what players do whom an advertisement has led here.</summary>
public static class SingularAnalytics
{
    private const string LogTag = "SingularAnalytics";

    /// <param name="singularToken">The event's name at the service.</param>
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
