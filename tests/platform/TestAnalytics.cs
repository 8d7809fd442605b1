using Google.Protobuf;
using Qel.Modules;

namespace Orvalis.Platform.Tests;

/// <summary>Records analytics events.</summary>
internal sealed class TestAnalytics : Analytics.IAnalytics, IDisposable
{
    public List<IMessage> Messages { get; } = [];

    /// <summary>The parameters of the last event with each name.</summary>
    public Dictionary<string, IReadOnlyDictionary<string, string>?> Events { get; } = [];

    public Action? Disposed { get; set; }

    public void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false) => Events[eventId] = parameters;

    public void SendEvent(IMessage? message, bool oneTime = false) => Messages.Add(message!);

    public void SetIdentifier(string key, object? value)
    {
    }

    public void AddLogger(IAnalyticsLogger logger)
    {
    }

    public void RemoveLogger(IAnalyticsLogger logger)
    {
    }

    public void TriggerAllEventsUpload()
    {
    }

    public void AddTrackingConsentListener(Action<bool> callback)
    {
    }

    public void Dispose() => Disposed?.Invoke();
}
