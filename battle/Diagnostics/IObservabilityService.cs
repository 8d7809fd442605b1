namespace Taloran.Shared.Util;

/// <summary>A diagnostics service, such as crash reporting. Any thread may call it.</summary>
public interface IObservabilityService
{
    /// <param name="onComplete">Called by the service when it is ready.</param>
    void Initialize(Action onComplete);

    void SetUserId(string userId);

    void SetSessionProperty(string property, string value, bool permanent);

    void LogBreadcrumb(string message);
}
