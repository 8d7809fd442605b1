using Engine;
using Engine.Loop;
using Logging;

namespace Taloran.Server.Matchmaker;

/// <summary>The client for the room scheduler. Reports the state of a room and is notified when the room should shut down.</summary>
public sealed class CorvaneClient(EngineHost host, ICorvaneNative native)
{
    private const string LogTag = "Corvane";

    private string _metadata = "{}";

    public enum Status
    {
        Ready,
        Occupied,
        Terminating,
        Terminated,
    }

    public enum Event
    {
        Join,
        Left,
    }

    public bool IsInitialized { get; private set; }

    /// <summary>The room's address according to the scheduler, or null.</summary>
    public string? Address => CheckInitialized() ? native.Address : null;

    /// <summary>Registers the room. Only the first call has an effect. If the registration fails, later reports may still work.</summary>
    /// <param name="onTerminating">Called on the host's main thread when the scheduler wants the room to shut down.</param>
    /// <param name="autoPing">Whether to send pings automatically. They show that the room is alive.</param>
    /// <param name="pingInterval">The number of seconds between automatic pings, rounded down, but at least 1.</param>
    /// <param name="metadata">A JSON object to send with pings.</param>
    /// <param name="scheduler">
    /// The scheduler that knows the room by <paramref name="id"/>. If either is missing, both are chosen automatically.
    /// </param>
    public async Task Initialize(
        Action onTerminating, bool autoPing = false, float pingInterval = 30, string metadata = "{}", string? scheduler = null, string? id = null)
    {
        if (IsInitialized)
            return;
        (IsInitialized, _metadata) = (true, metadata);
        native.OnTerminating += () => host.Post(onTerminating);
        if (autoPing)
            KeepPinging(Math.Max(1, (int)pingInterval)).Detach();
        if (await native.Initialize(string.IsNullOrEmpty(scheduler) || string.IsNullOrEmpty(id) ? null : (scheduler, id)))
            Logger.LogInfo(LogTag, "Corvane client initialized successfully");
        else
            Logger.LogError(LogTag, $"Corvane client failed to initialize 😿 : {native.ApiUrl}");
    }

    public Task Ping(string? metadata = null) => Report("ping", metadata ?? _metadata);

    public Task UpdateStatus(Status status, string? metadata = null) => Report($"room_{status.ToString().ToLowerInvariant()}", metadata);

    /// <summary>Reports that a player has joined or left, and returns the scheduler's response.</summary>
    public Task<string> PlayerEvent(Event playerEvent, string? metadata = null) =>
        Enum.IsDefined(playerEvent) ? Report($"player_{playerEvent.ToString().ToLowerInvariant()}", metadata) : Task.FromResult("");

    /// <summary>Reports a custom event of the room and returns the scheduler's response.</summary>
    public Task<string> RoomEvent(string roomEvent, string? metadata = null) => Report("room_event", metadata, roomEvent);

    private async Task<string> Report(string operation, string? metadata, string? roomEvent = null)
    {
        return CheckInitialized() ? await native.Report(operation, metadata, roomEvent) ?? "" : "";
    }

    private bool CheckInitialized()
    {
        if (!IsInitialized)
            Logger.LogError(LogTag, "Corvane: calling methods before initialization!");
        return IsInitialized;
    }

    private async Task KeepPinging(int seconds)
    {
        while (true)
        {
            await host.Delay(seconds * 1000);
            await Ping();
        }
    }
}
