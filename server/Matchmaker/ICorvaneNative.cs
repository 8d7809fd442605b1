namespace Taloran.Server.Matchmaker;

/// <summary>The transport between a room and the scheduler of rooms.</summary>
public interface ICorvaneNative
{
    /// <summary>Raised when the scheduler wants the room to end.</summary>
    event Action? OnTerminating;

    /// <summary>Where the scheduler is.</summary>
    string ApiUrl { get; }

    /// <summary>The room's address as the scheduler knows it, or null.</summary>
    string? Address { get; }

    /// <summary>Registers the room; false when that failed.</summary>
    /// <param name="registration">The scheduler that it belongs to and its name there, or null.</param>
    Task<bool> Initialize((string Scheduler, string Id)? registration);

    /// <summary>Reports something and gives the scheduler's answer to it, or null when there is none.</summary>
    /// <param name="operation">What is reported, such as "room_ready".</param>
    /// <param name="metadata">A JSON object that goes with it, or null.</param>
    /// <param name="roomEvent">The name of an event that only this game knows, or null.</param>
    Task<string?> Report(string operation, string? metadata, string? roomEvent = null);
}
