namespace Taloran.Art;

/// <summary>How much of the machine drawing may use.</summary>
public static class Parallelism
{
    /// <summary>Leaves a few cores to whoever else works on the machine.</summary>
    public static ParallelOptions Options { get; } = new() { MaxDegreeOfParallelism = Math.Max(1, Environment.ProcessorCount - 3) };
}
