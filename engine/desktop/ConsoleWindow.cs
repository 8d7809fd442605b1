using System.Runtime.InteropServices;

namespace Engine.Desktop;

/// <summary>The console that Windows opens for a program which nobody started from one.</summary>
public static unsafe partial class ConsoleWindow
{
    /// <summary>Closes it, so that players only see the game; call it before anything is printed. A console in which somebody works stays.</summary>
    public static void CloseIfUnshared()
    {
        uint program;
        if (!OperatingSystem.IsWindows() || GetConsoleProcessList(&program, 1) != 1)
            return;
        _ = Free();
        // Found to lead nowhere now: later their handles could belong to a file.
        _ = (Console.Out, Console.Error);
    }

    /// <summary>How many programs share this one's console.</summary>
    [LibraryImport("kernel32", EntryPoint = "GetConsoleProcessList")]
    private static partial uint GetConsoleProcessList(uint* programs, uint room);

    [LibraryImport("kernel32", EntryPoint = "FreeConsole")]
    private static partial int Free();
}
