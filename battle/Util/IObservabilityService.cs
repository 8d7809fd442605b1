namespace Taloran.Shared.Util;

/// <summary>Takes reports of what happens in the program, for those who look for the cause of a failure; any thread may call it.</summary>
public interface IObservabilityService
{
    /// <param name="onComplete">To be called when the service is ready.</param>
    void Initialize(Action onComplete);

    void SetUserId(string userId);

    void SetSessionProperty(string property, string value, bool permanent);

    void LogBreadcrumb(string message);
}
