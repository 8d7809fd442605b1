namespace Engine.Tests;

/// <summary>Measures what code leaves to the garbage collector.</summary>
internal static class Allocations
{
    /// <summary>
    /// The bytes that something allocates each time that it is done. The runtime itself allocates now and then, the more
    /// often the busier the machine, so the least of some measurements counts.
    /// </summary>
    public static long Measure(Action work) => Enumerable.Range(0, 5).Min(_ =>
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        work();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    });
}
