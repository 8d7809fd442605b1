using System.Runtime.InteropServices;

namespace Taloran.Server.Tests;

/// <summary>Simulates the scheduler's native library, without a connection to a scheduler. Records all calls.</summary>
internal static class TestLibrary
{
    private static readonly nint Text = Marshal.StringToCoTaskMemUTF8("hello");

    private static nint _callback;

    public static List<string> Calls { get; } = [];

    /// <summary>Calls the callback for shutting down the room, as the library does.</summary>
    public static void Terminate() => Marshal.GetDelegateForFunctionPointer<Action>(_callback)();

    /// <summary>Returns the address of an entry point, and records a call to it.</summary>
    public static nint Find(string name)
    {
        Calls.Add(name);
        return typeof(TestLibrary).GetMethod(name switch
        {
            "set_debug" or "set_on_terminating" => nameof(Set),
            "internal_create_client_with_ping_interval" => nameof(Create),
            "internal_initialize_with_scheduler_and_id" => nameof(FailToInitialize),
            "internal_get_address" or "internal_player_join" => nameof(ReturnText),
            "internal_room_event_with_metadata" => nameof(ReturnTextForEvent),
            _ => name.EndsWith("_with_metadata", StringComparison.Ordinal) ? nameof(SucceedWithMetadata) : nameof(Succeed),
        })!.MethodHandle.GetFunctionPointer();
    }

    [UnmanagedCallersOnly]
    public static void Set(nint callback) => _callback = callback;

    [UnmanagedCallersOnly]
    public static nint Create(nint apiUrl, int pingInterval)
    {
        AddArgument(apiUrl);
        Calls[^1] += $" {pingInterval}";
        return 7;
    }

    [UnmanagedCallersOnly]
    public static int FailToInitialize(nint client, nint scheduler, nint id)
    {
        AddArgument(scheduler);
        AddArgument(id);
        return 0;
    }

    [UnmanagedCallersOnly]
    public static int Succeed(nint client) => (int)client;

    [UnmanagedCallersOnly]
    public static int SucceedWithMetadata(nint client, nint metadata)
    {
        AddArgument(metadata);
        return (int)client;
    }

    [UnmanagedCallersOnly]
    public static nint ReturnText(nint client) => Text;

    [UnmanagedCallersOnly]
    public static nint ReturnTextForEvent(nint client, nint roomEvent, nint metadata)
    {
        AddArgument(roomEvent);
        AddArgument(metadata);
        return Text;
    }

    private static void AddArgument(nint text) => Calls[^1] += $" {Marshal.PtrToStringUTF8(text)}";
}
