using Taloran.Shared.Util;

namespace Taloran.Server;

/// <summary>Writes session properties and breadcrumbs, such as errors, to the console of the server.</summary>
public sealed class ConsoleObservabilityService : IObservabilityService
{
    public void Initialize(Action onComplete)
    {
    }

    public void SetUserId(string userId)
    {
    }

    public void SetSessionProperty(string property, string value, bool permanent) => Console.WriteLine($"SessionProperty {property} set to {value}");

    public void LogBreadcrumb(string message) => Console.WriteLine(message);
}
