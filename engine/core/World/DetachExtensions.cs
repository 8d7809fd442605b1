using Logging;

namespace Engine.Loop;

/// <summary>Fire and forget: for tasks that no code awaits.</summary>
public static class DetachExtensions
{
    /// <summary>Runs a task without waiting for it. Exceptions are logged, except for cancellation.</summary>
    public static async void Detach(this Task task)
    {
        try
        {
            await task;
        }
        catch (OperationCanceledException)
        {
            // Not an error: if a wait was cancelled, the code after it should not run.
        }
        catch (Exception error)
        {
            Log.Current.Write(error);
        }
    }
}
