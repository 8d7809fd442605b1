using Engine;
using Engine.Loop;
using Qel.Modules.Device;
using Taloran.Shared.Util;

namespace Taloran.Client.App.ObservabilityServices;

/// <summary>Forwards breadcrumbs and data about the session to the crash-reporting SDK. Buffers them until it is ready.</summary>
public sealed class FirebaseObservabilityService : IObservabilityService
{
    private readonly EngineHost _host = EngineHost.Current!;
    private readonly FirebaseSdk _sdk = EngineHost.Current!.Service<FirebaseSdk>();
    private readonly Queue<Action> _pendingReports = new();
    private bool? _ready;

    public void Initialize(Action onComplete) => Start(onComplete).Detach();

    public void SetUserId(string userId) => RunWhenReady(() => _sdk.SetUserId(userId));

    public void SetSessionProperty(string property, string value, bool permanent) => RunWhenReady(() => _sdk.SetCustomKey(property, value));

    public void LogBreadcrumb(string message) => RunWhenReady(() => _sdk.Log(message));

    private async Task Start(Action onComplete)
    {
        var usable = await _sdk.CheckDependencies();
        await _host.SwitchToMainThread();
        _ready = usable;
        if (usable)
            onComplete();
        while (_pendingReports.TryDequeue(out var report) && usable)
            report();
    }

    private void RunWhenReady(Action report)
    {
        if (!_host.OnMainThread)
            _host.Post(() => RunWhenReady(report));
        else if (_ready == null)
            _pendingReports.Enqueue(report);
        else if (_ready == true)
            report();
    }
}
