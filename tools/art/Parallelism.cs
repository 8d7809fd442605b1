namespace Taloran.Art;

/// <summary>Limits how many cores the tools use for drawing.</summary>
public static class Parallelism
{
    /// <summary>Leaves a few cores free for other programs.</summary>
    public static ParallelOptions Options { get; } = new() { MaxDegreeOfParallelism = Math.Max(1, Environment.ProcessorCount - 3) };
}
