using Engine;
using Engine.Scenes;
using Logging;

namespace Orvalis.Platform;

/// <summary>Follows the start and the pauses of the game.</summary>
public interface IEngineObserver
{
    void OnStart();

    void OnPause(bool paused);
}

/// <summary>Lets analytics of a game's own follow the game without a component.</summary>
public sealed class AnalyticsEngineListener : Component
{
    private IEngineObserver _observer = null!;

    /// <summary>Creates the host's only listener; a second one is refused.</summary>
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
