using Logging;

namespace Engine.Loop;

/// <summary>Fire and forget: lets tasks run that nobody awaits.</summary>
public static class DetachExtensions
{
    /// <summary>Lets a task run on by itself: an error in it is logged, and a cancelled wait ends it silently.</summary>
    public static async void Detach(this Task task)
    {
        try
        {
            await task;
        }
        catch (OperationCanceledException)
        {
            // Who cancels a wait wants no more to happen after it.
        }
        catch (Exception error)
        {
            Log.Current.Write(error);
        }
    }
}
