using System.Reflection;
using System.Runtime.InteropServices;
using Microsoft.Xna.Framework;

namespace Engine.Desktop;

/// <summary>P/Invoke for SDL and OpenGL: the few functions that the graphics library does not offer.</summary>
internal static unsafe partial class Sdl
{
    private const string Library = "SDL2";

    private static delegate* unmanaged[Cdecl]<void> _finish;
    private static delegate* unmanaged[Cdecl]<int, nint> _getString;
    private static delegate* unmanaged[Cdecl]<int, int*, void> _getInteger;
    private static delegate* unmanaged[Cdecl]<int> _getError;

    static Sdl() => NativeLibrary.SetDllImportResolver(typeof(Sdl).Assembly, Resolve);

    /// <summary>The name of SDL's video driver, or null if there is none.</summary>
    public static string? VideoDriver => Marshal.PtrToStringUTF8(GetCurrentVideoDriver());

    /// <summary>Loads the library. If it is missing, throws a <see cref="DllNotFoundException"/> with the name of the library.</summary>
    public static void Load() => Resolve(Library, typeof(Sdl).Assembly, null);

    /// <summary>Minimises the window in which this thread draws.</summary>
    public static void Minimise()
    {
        if (GetCurrentWindow() is not 0 and var window)
            MinimiseWindow(window);
    }

    /// <summary>Whether a window is maximised. While it is, SDL does not report its normal size.</summary>
    public static bool IsMaximised(nint window) => (GetWindowFlags(window) & 0x80) != 0;

    /// <summary>Returns the usable area of each screen, without taskbars.</summary>
    public static List<Rectangle> GetScreens()
    {
        var bounds = stackalloc int[4];
        var screens = new List<Rectangle>();
        for (var i = 0; i < CountScreens(); i++)
        {
            if (GetUsableBounds(i, bounds) == 0)
                screens.Add(new Rectangle(bounds[0], bounds[1], bounds[2], bounds[3]));
        }
        return screens;
    }

    /// <summary>Returns the refresh rate of the screen that a window is on, or 0 if it is unknown.</summary>
    public static int ReadRefreshRate(nint window)
    {
        // The mode consists of the format, width, height, refresh rate and driver data.
        var mode = stackalloc int[6];
        return GetScreenMode(FindScreen(window), mode) == 0 ? mode[3] : 0;
    }

    /// <summary>Returns the position of the mouse on the desktop and whether its first button is pressed. Also works outside the program's windows.</summary>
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

    /// <summary>Returns a string from the graphics driver, such as its vendor.</summary>
    public static string GetGraphicsString(int name)
    {
        if (_getString == null)
            _getString = (delegate* unmanaged[Cdecl]<int, nint>)GetProcAddress("glGetString");
        return Marshal.PtrToStringUTF8(_getString(name)) ?? "";
    }

    /// <summary>Returns a number from the graphics driver, or 0 if the driver does not know the name.</summary>
    public static int GetGraphicsInteger(int name)
    {
        if (_getInteger == null)
        {
            _getInteger = (delegate* unmanaged[Cdecl]<int, int*, void>)GetProcAddress("glGetIntegerv");
            _getError = (delegate* unmanaged[Cdecl]<int>)GetProcAddress("glGetError");
        }
        var number = 0;
        _getInteger(name, &number);
        // Reading the error also clears it so that an unknown name does not affect later calls.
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

    /// <summary>Shows a system message box and waits until it is closed. Does not need a parent window.</summary>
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

    /// <summary>Sets how many refreshes of the display each frame is shown for.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_GL_SetSwapInterval")]
    public static partial int SetSwapInterval(int refreshes);

    [LibraryImport(Library, EntryPoint = "SDL_MaximizeWindow")]
    public static partial void Maximise(nint window);

    /// <summary>Returns the program's window under the mouse, or 0.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_GetMouseFocus")]
    public static partial nint GetWindowUnderMouse();

    [LibraryImport(Library, EntryPoint = "SDL_GetGlobalMouseState")]
    private static partial uint GetMouse(int* x, int* y);

    [LibraryImport(Library, EntryPoint = "SDL_GetNumVideoDisplays")]
    private static partial int CountScreens();

    [LibraryImport(Library, EntryPoint = "SDL_GetDisplayUsableBounds")]
    private static partial int GetUsableBounds(int screen, int* bounds);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowDisplayIndex")]
    private static partial int FindScreen(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetCurrentDisplayMode")]
    private static partial int GetScreenMode(int screen, int* mode);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowFlags")]
    private static partial uint GetWindowFlags(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetCurrentVideoDriver")]
    private static partial nint GetCurrentVideoDriver();

    [LibraryImport(Library, EntryPoint = "SDL_GL_GetCurrentWindow")]
    private static partial nint GetCurrentWindow();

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
