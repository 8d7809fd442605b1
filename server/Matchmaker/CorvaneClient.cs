using Engine;
using Engine.Loop;
using Logging;

namespace Taloran.Server.Matchmaker;

/// <summary>A room's side of the room scheduler: it reports how the room is and hears when it shall end.</summary>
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

    /// <summary>The room's address as the scheduler knows it, or null.</summary>
    public string? Address => CheckInitialized() ? native.Address : null;

    /// <summary>Registers the room, once; what fails then may work later.</summary>
    /// <param name="onTerminating">Called in a frame of the host when the scheduler wants the room to end.</param>
    /// <param name="autoPing">Whether the room reports by itself that it is alive.</param>
    /// <param name="pingInterval">The seconds between such reports; a fraction does not count.</param>
    /// <param name="metadata">A JSON object that goes with every ping.</param>
    /// <param name="scheduler">Which scheduler the room belongs to, and <paramref name="id"/> its name there; without both, the scheduler finds out by itself.</param>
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

    /// <summary>Reports that a player came or left, and gives the scheduler's answer.</summary>
    public Task<string> PlayerEvent(Event playerEvent, string? metadata = null) =>
        Enum.IsDefined(playerEvent) ? Report($"player_{playerEvent.ToString().ToLowerInvariant()}", metadata) : Task.FromResult("");

    /// <summary>Reports anything else, and gives the scheduler's answer.</summary>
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
