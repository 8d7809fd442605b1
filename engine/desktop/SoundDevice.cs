using System.Runtime.InteropServices;

namespace Engine.Desktop;

/// <summary>
/// Reopens OpenAL's sound device after it has disappeared, as happens with headphones, sleeping monitors and restarted sound
/// services. While there is no device, sounds are paused. Then they continue from where they were.
/// </summary>
internal sealed partial class SoundDevice : IDisposable
{
    private const string Library = "openal";

    // ALC_CONNECTED
    private const int Connected = 0x313;

    private static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(2);

    private readonly nint _device = GetDevice(GetContext());
    private readonly nint _reopen;
    private readonly PeriodicTimer _checkTimer = new(CheckInterval);
    private readonly Task _watch = Task.CompletedTask;
    private volatile bool _reopening;

    /// <summary>Starts monitoring the open device if the library can reopen it.</summary>
    public SoundDevice()
    {
        _reopen = FindFunction(_device, "alcReopenDeviceSOFT");
        var stopsSources = FindValue("AL_STOP_SOURCES_ON_DISCONNECT_SOFT");
        if (_reopen == 0 || stopsSources == 0)
            return;
        // Keeps sounds from stopping when the device disappears. Otherwise, streamed music would request more data in every frame and
        // would not continue automatically.
        Disable(stopsSources);
        _watch = Task.Run(Watch);
    }

    /// <summary>Whether there is no sound at the moment, because the device has disappeared.</summary>
    public unsafe bool IsLost
    {
        get
        {
            // A call to the library would wait until the device is open.
            if (_reopening)
                return true;
            var connected = 1;
            GetIntegers(_device, Connected, 1, &connected);
            return connected == 0;
        }
    }

    /// <summary>Waits if the device is being reopened.</summary>
    public void Dispose()
    {
        _checkTimer.Dispose();
        _watch.Wait();
    }

    private async Task Watch()
    {
        while (await _checkTimer.WaitForNextTickAsync())
        {
            _reopening = IsLost;
            if (_reopening)
                Reopen();
            _reopening = false;
        }
    }

    /// <summary>Opens the device that the system prefers now. If there is none, this fails, and the next check tries again.</summary>
    private unsafe void Reopen() => ((delegate* unmanaged[Cdecl]<nint, nint, nint, byte>)_reopen)(_device, 0, 0);

    [LibraryImport(Library, EntryPoint = "alcGetCurrentContext")]
    private static partial nint GetContext();

    [LibraryImport(Library, EntryPoint = "alcGetContextsDevice")]
    private static partial nint GetDevice(nint context);

    [LibraryImport(Library, EntryPoint = "alcGetIntegerv")]
    private static unsafe partial void GetIntegers(nint device, int what, int count, int* values);

    [LibraryImport(Library, EntryPoint = "alcGetProcAddress", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint FindFunction(nint device, string name);

    [LibraryImport(Library, EntryPoint = "alGetEnumValue", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int FindValue(string name);

    [LibraryImport(Library, EntryPoint = "alDisable")]
    private static partial void Disable(int capability);
}
