using System.Runtime.CompilerServices;

namespace Engine.Tests;

/// <summary>
/// Gives the thread pool enough threads from the start. Parallel tests block its threads while they wait for servers in the same
/// process. The pool adds new threads so slowly that connections could time out on a busy computer.
/// </summary>
internal static class ThreadPoolSetup
{
    private const int MinThreads = 64;

    [ModuleInitializer]
    internal static void RaiseMinimum() => ThreadPool.SetMinThreads(MinThreads, MinThreads);
}
