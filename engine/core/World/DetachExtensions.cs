using Logging;

namespace Engine.Loop;

/// <summary>Fire and forget: for tasks that no code awaits.</summary>
public static class DetachExtensions
{
    /// <summary>Lets a task run on its own. Its errors are logged, and a cancelled wait ends it silently.</summary>
    public static async void Detach(this Task task)
    {
        try
        {
            await task;
        }
        catch (OperationCanceledException)
        {
            // If a wait was cancelled, nothing should happen after it.
        }
        catch (Exception error)
        {
            Log.Current.Write(error);
        }
    }
}
