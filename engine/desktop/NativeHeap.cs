using System.Runtime.InteropServices;

namespace Engine.Desktop;

/// <summary>The heap that graphics drivers and decoders take their memory from.</summary>
internal static partial class NativeHeap
{
    private const int MapThreshold = -3;
    private const int LargeBlock = 128 * 1024;

    /// <summary>
    /// Lowers the mmap threshold of malloc, so that large blocks go back to the system as soon as they are free. Else the C library of Linux, having seen some,
    /// keeps blocks of up to 32 MB for later, and a game whose pages come and go grows by what it no longer has.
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
            // Other C libraries have no such habit.
        }
    }

    [LibraryImport("libc.so.6", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);
}
