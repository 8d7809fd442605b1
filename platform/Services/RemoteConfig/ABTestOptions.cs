using Qel.Modules;

namespace Orvalis.Platform;

/// <summary>Reports a player's part in an experiment to the A/B testing service.</summary>
public delegate void DessikTrackingPost(string url, string path, byte[] data);

/// <summary>Switches A/B testing on. What a game leaves out is done by the platform.</summary>
/// <param name="CustomTestSerializer">Keeps the tests somewhere else as well.</param>
/// <param name="CustomLogger">Reports that the player takes part in a test.</param>
public sealed record ABTestOptions(
    ITestSerializer? CustomTestSerializer = null,
    Action<string, IReadOnlyDictionary<string, object?>>? CustomLogger = null,
    DessikTrackingPost? CustomDessikTrackingCallback = null);
