using System.Runtime.CompilerServices;

namespace Engine.Tests;

/// <summary>
/// Prevents thread pool starvation. Parallel tests block its threads while they wait for servers in the same process, and
/// the pool only adds one or two threads per second. On a busy computer, connections would time out.
/// </summary>
internal static class ThreadPoolSetup
{
    private const int MinThreads = 64;

    [ModuleInitializer]
    internal static void RaiseMinimum() => ThreadPool.SetMinThreads(MinThreads, MinThreads);
}
