using Engine;
using Engine.Scenes;
using Logging;

namespace Orvalis.Platform;

/// <summary>Is notified when the game starts, pauses or resumes.</summary>
public interface IEngineObserver
{
    void OnStart();

    void OnPause(bool paused);
}

/// <summary>Lets a game's own analytics observe the game without being a component.</summary>
public sealed class AnalyticsEngineListener : Component
{
    private IEngineObserver _observer = null!;

    /// <summary>Creates the host's only listener. Any further call just logs a warning.</summary>
    public static void CreateWithObserver(IEngineObserver observer)
    {
        var host = EngineHost.Current!;
        if (host.Find<AnalyticsEngineListener>() != null)
            host.Log.Write(LogKind.Warning, "A AnalyticsEngineListener has already been created");
        else
            host.Create(nameof(AnalyticsEngineListener)).Add<AnalyticsEngineListener>().SetObserver(observer);
    }

    public void SetObserver(IEngineObserver observer) => _observer = observer;

    protected override void OnStarted() => _observer.OnStart();

    protected override void OnPaused(bool paused) => _observer.OnPause(paused);
}
