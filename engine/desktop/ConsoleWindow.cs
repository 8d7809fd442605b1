using System.Runtime.InteropServices;

namespace Engine.Desktop;

/// <summary>The console window that Windows opens for a program that was not started from a console.</summary>
public static unsafe partial class ConsoleWindow
{
    /// <summary>
    /// Closes the console window so that players only see the game. Call this before anything is printed. If other programs also
    /// use the console, it stays open.
    /// </summary>
    public static void CloseIfUnshared()
    {
        uint program;
        if (!OperatingSystem.IsWindows() || GetConsoleProcessList(&program, 1) != 1)
            return;
        _ = Free();
        // Initialises both writers now, while their handles are invalid. Windows could later reuse the handles for a file, which would
        // then receive the output.
        _ = (Console.Out, Console.Error);
    }

    /// <summary>Returns the number of programs that use this program's console, including this one.</summary>
    [LibraryImport("kernel32", EntryPoint = "GetConsoleProcessList")]
    private static partial uint GetConsoleProcessList(uint* programs, uint room);

    [LibraryImport("kernel32", EntryPoint = "FreeConsole")]
    private static partial int Free();
}
