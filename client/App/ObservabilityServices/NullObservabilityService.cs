using Taloran.Shared.Util;

namespace Taloran.Client.App.ObservabilityServices;

/// <summary>Null object that reports nothing.</summary>
public sealed class NullObservabilityService : IObservabilityService
{
    public void Initialize(Action onComplete)
    {
    }

    public void SetUserId(string userId)
    {
    }

    public void SetSessionProperty(string property, string value, bool permanent)
    {
    }

    public void LogBreadcrumb(string message)
    {
    }
}
