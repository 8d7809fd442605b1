using Qel.Modules;

namespace Orvalis.Platform;

/// <summary>Reports to the A/B testing service that the player takes part in experiments.</summary>
public delegate void DessikTrackingPost(string url, string path, byte[] data);

/// <summary>Options for A/B testing. By default, only the A/B testing service is notified when the player takes part in a test.</summary>
/// <param name="CustomTestSerializer">Stores the tests in a second place, for example in the player's account.</param>
/// <param name="CustomLogger">Reports that the player takes part in a test.</param>
public sealed record ABTestOptions(
    ITestSerializer? CustomTestSerializer = null,
    Action<string, IReadOnlyDictionary<string, object?>>? CustomLogger = null,
    DessikTrackingPost? CustomDessikTrackingCallback = null);
