using Engine.Loop;
using Qel.Modules.Device;

namespace Orvalis.Platform.UserAcquisition;

/// <summary>Lazy initialisation: the first caller starts the SDK, and all others wait for it.</summary>
internal sealed class Facebook(FacebookSdk sdk) : IFacebook
{
    private readonly Lock _lock = new();
    private bool _isStarted;
    private bool _isReady;

    private event Action? InitCompleted;

    private event Action<bool>? EngineHidden;

    public void Init(Action? onInitComplete, Action<bool>? onHideEngine)
    {
        EngineHidden += onHideEngine;
        bool isFirst, isReady;
        lock (_lock)
        {
            (isFirst, isReady) = (!_isStarted, _isReady);
            _isStarted = true;
            if (!isReady)
                InitCompleted += onInitComplete;
        }
        if (isReady)
            onInitComplete.Raise();
        else if (isFirst)
            sdk.Init(Complete, shown => EngineHidden.Raise(shown));
    }

    private void Complete()
    {
        lock (_lock)
            _isReady = true;
        InitCompleted.Raise();
    }
}
