using System.Runtime.InteropServices;

namespace Engine.Desktop;

/// <summary>The heap that graphics drivers and decoders use.</summary>
internal static partial class NativeHeap
{
    private const int MapThreshold = -3;
    private const int LargeBlock = 128 * 1024;

    /// <summary>
    /// Sets a fixed mmap threshold for malloc so that large blocks are returned to the system as soon as they are freed. By default,
    /// glibc raises the threshold to up to 32 MB, and the game would keep the memory of texture pages that it has removed.
    /// </summary>
    public static void ReturnLargeBlocks()
    {
        try
        {
            if (OperatingSystem.IsLinux())
                _ = SetOption(MapThreshold, LargeBlock);
        }
        catch (Exception error) when (error is EntryPointNotFoundException or DllNotFoundException)
        {
            // Other C libraries do not have this option.
        }
    }

    [LibraryImport("libc.so.6", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);
}
