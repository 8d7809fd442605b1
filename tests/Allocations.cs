namespace Engine.Tests;

/// <summary>Measures how much memory code allocates.</summary>
internal static class Allocations
{
    /// <summary>
    /// Returns the number of bytes that one call allocates. Takes the minimum of several measurements because the runtime also
    /// allocates sometimes, especially on a busy computer.
    /// </summary>
    public static long Measure(Action work) => Enumerable.Range(0, 5).Min(_ =>
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        work();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    });
}
