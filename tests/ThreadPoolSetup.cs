using System.Runtime.CompilerServices;

namespace Engine.Tests;

/// <summary>
/// Keeps the thread pool from starving: tests that run side by side block its threads while they wait for servers in the
/// same process, and it adds only one or two threads a second, so that connections time out on a busy machine.
/// </summary>
internal static class ThreadPoolSetup
{
    private const int MinThreads = 64;

    [ModuleInitializer]
    internal static void RaiseMinimum() => ThreadPool.SetMinThreads(MinThreads, MinThreads);
}
