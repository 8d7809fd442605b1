using System.Runtime.InteropServices;

namespace Taloran.Server.Matchmaker;

/// <summary>Connects to the room scheduler through its native library, on computers that have it.</summary>
public sealed class CorvaneLibrary : ICorvaneNative
{
    private const string Name = "libcorvane";
    private const string CreateClient = "internal_create_client_with_ping_interval";

    private readonly Func<string, nint> _findEntryPoint;
    private readonly nint _client;

    // Fields protect these callbacks from the garbage collector because the library can call them at any time.
    private readonly LogCallback _onLog = static _ => { };
    private readonly Action _onTerminating;

    /// <param name="find">Returns the address of an entry point.</param>
    /// <param name="apiUrl">The URL of the scheduler.</param>
    public CorvaneLibrary(Func<string, nint> find, string apiUrl)
    {
        (_findEntryPoint, ApiUrl) = (find, apiUrl);
        _onTerminating = () => OnTerminating?.Invoke();
        GetFunction<SetCallback>("set_debug")(Marshal.GetFunctionPointerForDelegate(_onLog));
        GetFunction<SetCallback>("set_on_terminating")(Marshal.GetFunctionPointerForDelegate(_onTerminating));
        _client = GetFunction<CreateFunction>(CreateClient)(apiUrl, 0);
    }

    public event Action? OnTerminating;

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate void LogCallback(nint text);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate void SetCallback(nint callback);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate nint CreateFunction([MarshalAs(UnmanagedType.LPUTF8Str)] string apiUrl, int pingInterval);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate bool StatusFunction(nint client);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate bool StatusFunctionWithText(nint client, [MarshalAs(UnmanagedType.LPUTF8Str)] string metadata);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate bool StatusFunctionWithTwoTexts(
        nint client, [MarshalAs(UnmanagedType.LPUTF8Str)] string scheduler, [MarshalAs(UnmanagedType.LPUTF8Str)] string id);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate nint TextFunction(nint client);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate nint TextFunctionWithText(nint client, [MarshalAs(UnmanagedType.LPUTF8Str)] string text);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    private delegate nint TextFunctionWithTwoTexts(
        nint client, [MarshalAs(UnmanagedType.LPUTF8Str)] string roomEvent, [MarshalAs(UnmanagedType.LPUTF8Str)] string metadata);

    public string ApiUrl { get; }

    public string? Address => Marshal.PtrToStringUTF8(GetFunction<TextFunction>("internal_get_address")(_client));

    /// <summary>Loads the library or returns null if this computer does not have it.</summary>
    public static CorvaneLibrary? Load(string apiUrl) =>
        NativeLibrary.TryLoad(Name, typeof(CorvaneLibrary).Assembly, null, out var library) && NativeLibrary.TryGetExport(library, CreateClient, out _)
            ? new CorvaneLibrary(name => NativeLibrary.GetExport(library, name), apiUrl)
            : null;

    public Task<bool> Initialize((string Scheduler, string Id)? registration) => Task.FromResult(registration is var (scheduler, id)
        ? GetFunction<StatusFunctionWithTwoTexts>("internal_initialize_with_scheduler_and_id")(_client, scheduler, id)
        : GetFunction<StatusFunction>("internal_initialize")(_client));

    public Task<string?> Report(string operation, string? metadata, string? roomEvent = null)
    {
        var entry = $"internal_{operation}{(metadata == null ? "" : "_with_metadata")}";
        // Reports of events return a string. Other reports only return whether they succeeded.
        if (roomEvent != null)
            return Read(
                metadata == null
                    ? GetFunction<TextFunctionWithText>(entry)(_client, roomEvent)
                    : GetFunction<TextFunctionWithTwoTexts>(entry)(_client, roomEvent, metadata));
        if (operation.StartsWith("player_", StringComparison.Ordinal))
            return Read(metadata == null ? GetFunction<TextFunction>(entry)(_client) : GetFunction<TextFunctionWithText>(entry)(_client, metadata));
        var done = metadata == null ? GetFunction<StatusFunction>(entry)(_client) : GetFunction<StatusFunctionWithText>(entry)(_client, metadata);
        return Task.FromResult(done ? "" : null);
    }

    private static Task<string?> Read(nint text) => Task.FromResult(Marshal.PtrToStringUTF8(text));

    private T GetFunction<T>(string name) where T : Delegate => Marshal.GetDelegateForFunctionPointer<T>(_findEntryPoint(name));
}
