using Google.Protobuf;
using Qel.Modules;

namespace Orvalis.Platform.Tests;

/// <summary>Keeps the messages that statistics get.</summary>
internal sealed class TestAnalytics : Analytics.IAnalytics
{
    public List<IMessage> Messages { get; } = [];

    public void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false)
    {
    }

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
}
