using System.Reflection;
using System.Runtime.InteropServices;
using Microsoft.Xna.Framework;

namespace Engine.Desktop;

/// <summary>P/Invoke of SDL and OpenGL: the few functions that the drawing library does not pass on.</summary>
internal static unsafe partial class Sdl
{
    private const string Library = "SDL2";

    private static delegate* unmanaged[Cdecl]<void> _finish;
    private static delegate* unmanaged[Cdecl]<int, nint> _getString;
    private static delegate* unmanaged[Cdecl]<int, int*, void> _getInteger;
    private static delegate* unmanaged[Cdecl]<int> _getError;

    static Sdl() => NativeLibrary.SetDllImportResolver(typeof(Sdl).Assembly, Resolve);

    /// <summary>The name of the system that windows are opened with.</summary>
    public static string? VideoDriver => Marshal.PtrToStringUTF8(GetCurrentVideoDriver());

    /// <summary>Finds the library, or fails with a <see cref="DllNotFoundException"/> that names it.</summary>
    public static void Load() => Resolve(Library, typeof(Sdl).Assembly, null);

    /// <summary>Minimises the window that this thread draws in.</summary>
    public static void Minimise()
    {
        if (GetDrawnWindow() is not 0 and var window)
            MinimiseWindow(window);
    }

    /// <summary>Whether a window fills its screen; its usual size is then somebody else's to remember.</summary>
    public static bool IsMaximised(nint window) => (GetWindowFlags(window) & 0x80) != 0;

    /// <summary>The part of each screen that windows may take.</summary>
    public static List<Rectangle> GetScreens()
    {
        var bounds = stackalloc int[4];
        var screens = new List<Rectangle>();
        for (var i = 0; i < CountScreens(); i++)
        {
            if (GetFreeSpace(i, bounds) == 0)
                screens.Add(new Rectangle(bounds[0], bounds[1], bounds[2], bounds[3]));
        }
        return screens;
    }

    /// <summary>How many pictures a second the screen shows that a window is on, or 0 when it does not tell.</summary>
    public static int ReadRefreshRate(nint window)
    {
        // Format, width, height, rate, and something of the driver's own.
        var mode = stackalloc int[6];
        return GetScreenMode(FindScreen(window), mode) == 0 ? mode[3] : 0;
    }

    /// <summary>Where the mouse is on the whole desktop, and whether its first button is down, also outside the program's windows.</summary>
    public static (Point Position, bool Held) ReadMouse()
    {
        int x, y;
        var buttons = GetMouse(&x, &y);
        return (new Point(x, y), (buttons & 1) != 0);
    }

    public static void FinishDrawing()
    {
        if (_finish == null)
            _finish = (delegate* unmanaged[Cdecl]<void>)GetProcAddress("glFinish");
        _finish();
    }

    /// <summary>A text with which the graphics driver describes itself.</summary>
    public static string GetGraphicsString(int name)
    {
        if (_getString == null)
            _getString = (delegate* unmanaged[Cdecl]<int, nint>)GetProcAddress("glGetString");
        return Marshal.PtrToStringUTF8(_getString(name)) ?? "";
    }

    /// <summary>A number that the graphics driver tells, or 0 when it does not know what is meant.</summary>
    public static int GetGraphicsInteger(int name)
    {
        if (_getInteger == null)
        {
            _getInteger = (delegate* unmanaged[Cdecl]<int, int*, void>)GetProcAddress("glGetIntegerv");
            _getError = (delegate* unmanaged[Cdecl]<int>)GetProcAddress("glGetError");
        }
        var number = 0;
        _getInteger(name, &number);
        // Whoever draws next must not find the error of an unknown name.
        return _getError() == 0 ? number : 0;
    }

    public static string ReadClipboard()
    {
        var text = GetClipboardText();
        try
        {
            return Marshal.PtrToStringUTF8(text) ?? "";
        }
        finally
        {
            Free(text);
        }
    }

    [LibraryImport(Library, EntryPoint = "SDL_SetClipboardText", StringMarshalling = StringMarshalling.Utf8)]
    public static partial int SetClipboardText(string text);

    [LibraryImport(Library, EntryPoint = "SDL_OpenURL", StringMarshalling = StringMarshalling.Utf8)]
    public static partial int OpenAddress(string address);

    /// <summary>Shows a small window of the system's own and waits until it is closed; it needs no other one.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_ShowSimpleMessageBox", StringMarshalling = StringMarshalling.Utf8)]
    public static partial int ShowMessage(uint kind, string title, string message, nint window);

    [LibraryImport(Library, EntryPoint = "SDL_SetHint", StringMarshalling = StringMarshalling.Utf8)]
    public static partial int SetHint(string name, string value);

    [LibraryImport(Library, EntryPoint = "SDL_AddEventWatch")]
    public static partial void AddEventWatch(delegate* unmanaged[Cdecl]<nint, byte*, int> filter, nint user);

    [LibraryImport(Library, EntryPoint = "SDL_ShowWindow")]
    public static partial void Show(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_HideWindow")]
    public static partial void Hide(nint window);

    /// <summary>Lets the driver show each picture for so many refreshes of the display.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_GL_SetSwapInterval")]
    public static partial int SetSwapInterval(int refreshes);

    [LibraryImport(Library, EntryPoint = "SDL_MaximizeWindow")]
    public static partial void Maximise(nint window);

    /// <summary>The program's window under the mouse, or 0.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_GetMouseFocus")]
    public static partial nint GetWindowUnderMouse();

    [LibraryImport(Library, EntryPoint = "SDL_GetGlobalMouseState")]
    private static partial uint GetMouse(int* x, int* y);

    [LibraryImport(Library, EntryPoint = "SDL_GetNumVideoDisplays")]
    private static partial int CountScreens();

    [LibraryImport(Library, EntryPoint = "SDL_GetDisplayUsableBounds")]
    private static partial int GetFreeSpace(int screen, int* bounds);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowDisplayIndex")]
    private static partial int FindScreen(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetCurrentDisplayMode")]
    private static partial int GetScreenMode(int screen, int* mode);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowFlags")]
    private static partial uint GetWindowFlags(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetCurrentVideoDriver")]
    private static partial nint GetCurrentVideoDriver();

    [LibraryImport(Library, EntryPoint = "SDL_GL_GetCurrentWindow")]
    private static partial nint GetDrawnWindow();

    [LibraryImport(Library, EntryPoint = "SDL_MinimizeWindow")]
    private static partial void MinimiseWindow(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GL_GetProcAddress", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint GetProcAddress(string name);

    [LibraryImport(Library, EntryPoint = "SDL_GetClipboardText")]
    private static partial nint GetClipboardText();

    [LibraryImport(Library, EntryPoint = "SDL_free")]
    private static partial void Free(nint memory);

    private static nint Resolve(string name, Assembly assembly, DllImportSearchPath? path) => name != Library
        ? 0
        : NativeLibrary.Load(OperatingSystem.IsWindows() ? "SDL2.dll" : OperatingSystem.IsMacOS() ? "libSDL2-2.0.0.dylib" : "libSDL2-2.0.so.0", assembly, path);
}
