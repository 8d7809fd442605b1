using Engine;

namespace Taloran.Shared.Util;

public static class AsyncUtils
{
    /// <summary>Runs a callback after a number of seconds of the current host's time, unless it is cancelled.</summary>
    public static Task DelayAsyncAction(Action? callback, float seconds, CancellationToken cancellation = default) =>
        DelayAsyncActionMillis(callback, (int)MathF.Round(seconds * 1000), cancellation);

    /// <summary>Runs a callback after a number of milliseconds of the current host's time, unless it is cancelled.</summary>
    public static async Task DelayAsyncActionMillis(Action? callback, int milliseconds, CancellationToken cancellation = default)
    {
        try
        {
            await EngineHost.Current!.Delay(milliseconds, cancellation);
        }
        catch (OperationCanceledException)
        {
            return;
        }
        callback?.Invoke();
    }
}
