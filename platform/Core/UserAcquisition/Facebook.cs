using Engine.Loop;
using Qel.Modules.Device;

namespace Orvalis.Platform.UserAcquisition;

/// <summary>Lazy initialisation: the first caller starts the SDK, and all others wait for it.</summary>
internal sealed class Facebook(FacebookSdk sdk) : IFacebook
{
    private readonly Lock _lock = new();
    private bool _called;
    private bool _finished;

    private event Action? InitCompleted;

    private event Action<bool>? EngineHidden;

    public void Init(Action? onInitComplete, Action<bool>? onHideEngine)
    {
        EngineHidden += onHideEngine;
        bool first, finished;
        lock (_lock)
        {
            (first, finished) = (!_called, _finished);
            _called = true;
            if (!finished)
                InitCompleted += onInitComplete;
        }
        if (finished)
            onInitComplete.Raise();
        else if (first)
            sdk.Init(Complete, shown => EngineHidden.Raise(shown));
    }

    private void Complete()
    {
        lock (_lock)
            _finished = true;
        InitCompleted.Raise();
    }
}
